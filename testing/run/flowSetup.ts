import { fork } from 'node:child_process'
import { once } from 'node:events'
import type { TestProject } from 'vitest/node'
import type { Settings } from '../../backend/settings'

/**
 * Starts the one back end of a test run. It is a process of its own, since Vitest's is busy handing out modules to the
 * tests. Returns the variables by which tests, and the app in them, find it.
 */
export async function startRunBackend(settings: Partial<Settings> = {}, env = process.env) {
  const backend = fork('testing/run/runBackend.ts', [JSON.stringify(settings)], {
    execArgv: ['--import', 'tsx'],
    env,
  })
  const exited = once(backend, 'exit')
  // Vitest ends with 0 once all tests have passed, even if the back end fails after that.
  backend.once('exit', (code) => {
    if (code !== 0) process.exitCode = 1
  })
  const variables: NodeJS.ProcessEnv = await Promise.race([
    once(backend, 'message').then(([message]) => message),
    exited.then(() => Promise.reject(new Error('The back end did not start'))),
  ])
  const stop = async () => {
    backend.disconnect()
    await exited
  }
  return { variables, stop }
}

export default async function setup({ config }: TestProject) {
  const { variables, stop } = await startRunBackend({}, { ...process.env, ...config.env })
  config.env = { ...config.env, ...variables }
  return stop
}
