import { existsSync } from 'node:fs'

/** Settings may stand in `.env`; the environment wins over it. */
export function loadEnvFile(): void {
  if (existsSync('.env')) process.loadEnvFile('.env')
}
