import { createServices, type Services } from './context'
import { openDatabase } from './database/openDatabase'
import type { Settings } from './settings'

/** Prints what a command has done, if it says so, or in a sentence why it could not. */
export async function answerInTerminal(command: () => Promise<string | undefined>) {
  try {
    const answer = await command()
    if (answer) console.log(answer)
  } catch (error) {
    console.error(error instanceof Error ? error.message : error)
    process.exitCode = 1
  }
}

/** Lets a command work on the database without serving anybody. */
export async function runCommand<Result>(
  settings: Settings,
  work: (services: Services) => Promise<Result>,
): Promise<Result> {
  const database = await openDatabase(settings)
  try {
    const publicUrl = settings.publicUrl ?? `http://localhost:${settings.port}/`
    const services = await createServices({ ...settings, publicUrl }, database)
    const result = await work(services)
    await services.backgroundDone()
    return result
  } finally {
    await database.close()
  }
}
