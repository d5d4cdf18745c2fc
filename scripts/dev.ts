import { spawn } from 'node:child_process'
import { startExpo } from './expo'

const port = Number(process.env.PORT || 8080)
const appPort = port + 1

const watch = (...args: string[]) =>
  spawn(process.execPath, ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', ...args], {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { TRYING_OUT: '1', APP_ORIGINS: `http://localhost:${appPort}`, ...process.env },
  })

const expo = startExpo(['start', '--localhost', '--port', String(appPort)], {
  EXPO_UNSTABLE_HEADLESS: '1',
  EXPO_PUBLIC_ORIGIN: `http://localhost:${port}`,
})
expo.stdout?.pipe(process.stdout)

const children = [
  expo,
  watch('backend/main.ts'),
  watch('--exclude', '**/generated/**', 'scripts/generate.ts'),
]
const stopAll = () => {
  for (const child of children) child.kill()
}
for (const child of children) child.once('exit', stopAll)
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, stopAll)

console.log(`The app with live reload: http://localhost:${appPort}/`)
