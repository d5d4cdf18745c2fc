import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** Starts back ends as processes of their own, for tests that kill them. */
export function backendProcesses(variables: Record<string, string>) {
  const environment = { ...process.env, DEVELOPMENT: '1', ...variables }
  const endings: ((signal: NodeJS.Signals) => unknown)[] = []

  async function start() {
    const child = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], {
      env: environment,
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    const exited = once(child, 'exit')
    const end = (signal: NodeJS.Signals) => child.kill(signal) && exited
    endings.push(end)
    for await (const output of child.stdout.iterator({ destroyOnReturn: false })) {
      const [origin] = /http:\/\/localhost:\d+/.exec(String(output)) ?? []
      if (origin) return { origin, end }
    }
    throw new Error('The back end did not start')
  }

  const killAll = () => Promise.all(endings.map((end) => end('SIGKILL')))

  return { environment, start, killAll }
}
