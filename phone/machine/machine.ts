import { randomBytes, randomUUID } from 'node:crypto'
import sharp from 'sharp'
import WebSocket from 'ws'
import { isOfDevelopment } from '../developmentServer'
import type { Answer, Machine, Request, Setup } from '../native/machine'
import { layoutEngine } from './layout'

async function request({ method, url, headers, body }: Request): Promise<Answer | { error: string }> {
  try {
    const answer = await fetch(url, {
      method,
      headers: headers.filter(([name]) => !/^(host|content-length)$/i.test(name)),
      body: body && method !== 'GET' ? Uint8Array.from(body) : undefined,
    })
    const bytes = new Uint8Array(await answer.arrayBuffer())
    return { status: answer.status, url: answer.url, headers: [...answer.headers], body: bytes }
  } catch (error) {
    return { error: String(error) }
  }
}

async function pictureSize(uri: string) {
  // A picture that came with the app, or that the phone has made.
  if (!uri.startsWith('http') || isOfDevelopment(uri)) return { width: 100, height: 100 }
  const answer = await request({ method: 'GET', url: uri, headers: [] })
  if ('error' in answer || answer.status >= 300) return null
  const { width, height } = await sharp(answer.body).metadata()
  return { width, height }
}

/** An address at which nobody listens. */
const NOWHERE = 'ws://localhost:1'

interface Complaints {
  complain: Machine['complain']
  log: Machine['log']
}

/** The phone's way to this computer: its clock, its network, its memory. `stop` ends all that it has begun. */
export function machineFor(setup: Setup, { complain, log }: Complaints): { machine: Machine; stop(): void } {
  const began = performance.now()
  const timers = new Set<NodeJS.Timeout>()
  const sockets = new Set<WebSocket>()
  let isOff = false
  let isOnline = true
  const rejections: ((error: unknown) => void)[] = []
  const onRejection = (error: unknown) => {
    for (const tell of rejections) tell(error)
  }
  process.on('unhandledRejection', onRejection)
  /**
   * Drops an answer that comes after the app has ended: that app would write into the memory which its next run has
   * too.
   */
  const whileOn =
    <Asked, Found>(ask: (asked: Asked) => Promise<Found>) =>
    async (asked: Asked) => {
      const answer = await ask(asked)
      return isOff ? new Promise<never>(() => {}) : answer
    }

  const machine: Machine = {
    setup,
    complain,
    log,
    end() {
      isOff = true
      for (const timer of timers) clearTimeout(timer)
      for (const socket of sockets) socket.terminate()
      process.off('unhandledRejection', onRejection)
    },
    now: () => performance.now() - began,
    startTimer(work, ms, repeats) {
      if (isOff) return 0
      const run = () => {
        if (!repeats) timers.delete(timer)
        work()
      }
      const timer = (repeats ? setInterval : setTimeout)(run, Math.max(0, ms || 0))
      timers.add(timer)
      return timer[Symbol.toPrimitive]()
    },
    stopTimer: (id) => clearTimeout(id as number),
    onRejection: (tell) => rejections.push(tell),
    toBytes: (text) => Buffer.from(text),
    toText: (bytes, encoding = 'utf8' as never) => Buffer.from(Uint8Array.from(bytes)).toString(encoding),
    random: randomBytes,
    uuid: randomUUID,
    layOut: layoutEngine(setup.pixelRatio, complain),
    setOnline(isThere) {
      isOnline = isThere
      if (!isThere) for (const socket of sockets) socket.terminate()
    },
    request: whileOn(async (asked: Request) =>
      isOnline ? request(asked) : { error: 'No address was found' },
    ),
    connect(url, report) {
      if (isOff) return { send() {}, close() {} }
      const tell: typeof report = (event) => void (isOff || report(event))
      const socket = new WebSocket(isOnline ? url : NOWHERE)
      sockets.add(socket)
      socket.on('open', () => tell({ kind: 'open' }))
      socket.on('message', (data) => tell({ kind: 'message', text: String(data) }))
      socket.on('close', () => tell({ kind: 'close' }))
      socket.on('error', () => tell({ kind: 'error' }))
      return { send: (text) => socket.send(text), close: () => socket.close() }
    },
    pictureSize: whileOn(pictureSize),
  }

  return { machine, stop: machine.end }
}
