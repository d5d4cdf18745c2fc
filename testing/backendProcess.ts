import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'

/** Starts back ends as processes of their own, for tests that kill them. */
export function backendProcesses(variables: Record<string, string>) {
  const environment = { ...process.env, DEVELOPMENT: '1', ...variables }
  const started: ChildProcess[] = []

  async function start() {
    const child = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], {
      env: environment,
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    started.push(child)
    const exited = once(child, 'exit')
    for await (const output of child.stdout.iterator({ destroyOnReturn: false })) {
      const [origin] = /http:\/\/localhost:\d+/.exec(String(output)) ?? []
      if (origin) return { origin, end: (signal: NodeJS.Signals) => child.kill(signal) && exited }
    }
    throw new Error('The back end did not start')
  }

  function killAll() {
    for (const child of started) child.kill('SIGKILL')
  }

  return { environment, start, killAll }
}
