// Loaded before whatever npm starts. Settings may stand in `.env`; the environment wins over it.
import { existsSync } from 'node:fs'
import 'tsx'

if (existsSync('.env')) process.loadEnvFile('.env')

// Whoever ends npm ends its shell, which passes no signal on: its death is all that we see.
const shell = process.env.npm_lifecycle_event && process.ppid
if (shell) {
  const watch = setInterval(() => {
    if (process.ppid === shell) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 200).unref()
}
