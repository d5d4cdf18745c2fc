// Loaded before whatever npm starts. Settings may stand in `.env`; the environment wins over it.
import { existsSync } from 'node:fs'
import 'tsx'

if (existsSync('.env')) process.loadEnvFile('.env')

// A signal that ends npm ends its shell, which does not pass it on. So this process watches for the end of the shell.
const shell = process.env.npm_lifecycle_event && process.ppid
if (shell) {
  const watch = setInterval(() => {
    if (process.ppid === shell) return
    clearInterval(watch)
    process.kill(process.pid, 'SIGTERM')
  }, 200).unref()
}
