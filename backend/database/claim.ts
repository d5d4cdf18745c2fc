import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, readFile, readlink, rm, symlink } from 'node:fs/promises'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { digestOf } from '../secrets'

/**
 * Keeps other processes off a folder until the function that it returns has run, or this process has ended. The claim
 * is a socket: it ends with its process, and can be tried from other containers too, where a process number would mean
 * another process.
 */
export async function claim(folder: string): Promise<() => Promise<void>> {
  await demandNoFormerRelease(folder)
  if (process.platform === 'win32') return claimPipe(folder)

  const claims = `${folder}.claims`
  await mkdir(claims, { recursive: true })
  // Addresses of sockets are silently cut after some 100 characters, so a short link stands for the folder. Where
  // TMPDIR is long too, the link lies in the working directory.
  const door = await mkdtemp(join(tmpdir().length <= 50 ? tmpdir() : '', 'claim-'))
  const inside = join(door, 'in')
  const mine = randomUUID()
  try {
    await symlink(resolve(claims), inside)
    const withdraw = await listenAt(join(inside, mine)).catch((error) => {
      throw new Error(
        `${claims} can hold no socket (${error.code}). Set DATA_FOLDER to a disk of this machine.`,
      )
    })
    const release = () => withdraw().then(() => rm(join(claims, mine), { force: true }))
    // A process that starts at the same time listens too before it looks. So one of the two sees the other, and never
    // do both get the folder.
    for (const other of await readdir(claims)) {
      if (other === mine) continue
      if (await isAnswered(join(inside, other))) {
        await release()
        throw inUse(folder)
      }
      await rm(join(claims, other), { force: true })
    }
    return release
  } finally {
    await rm(door, { recursive: true })
  }
}

/**
 * The first release noted the number of its process instead, and may still be at work while this one is started. The
 * number proves nothing in a container, where it would mean somebody else.
 */
async function demandNoFormerRelease(folder: string) {
  const note = `${folder}.pid`
  const holder = Number(await readFile(note, 'utf8').catch(() => ''))
  if (holder && ((await isInContainer()) || isRunning(holder)))
    throw new Error(
      `A former release may still use ${folder}, as process ${holder} here or in another container. Stop it, and delete ${note} if that is still there.`,
    )
  await rm(note, { force: true })
}

/** Linux's name for the machine's own list of processes. A container has another, with numbers of its own. */
const MACHINE = 'pid:[4026531836]'
export const isInContainer = async () =>
  (await readlink('/proc/self/ns/pid').catch(() => MACHINE)) !== MACHINE

function isRunning(processId: number) {
  try {
    return process.kill(processId, 0)
  } catch (error) {
    // The process runs, but belongs to another user.
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** Windows gives the name of a pipe to one process at a time. */
const claimPipe = (folder: string) =>
  listenAt(`\\\\.\\pipe\\${digestOf(resolve(folder))}`).catch((error) => {
    throw error.code === 'EADDRINUSE' ? inUse(folder) : error
  })

const inUse = (folder: string) => new Error(`Another process uses the database in ${folder}. Stop it first.`)

async function listenAt(address: string) {
  const holder = createServer((visitor) => visitor.destroy())
  await once(holder.listen({ path: address, readableAll: true, writableAll: true }), 'listening')
  holder.unref()
  return () => new Promise<void>((closed) => holder.close(() => closed()))
}

/** The errors which prove that no process listens any more. */
const NOBODY = ['ECONNREFUSED', 'ENOENT']

const isAnswered = (address: string) =>
  new Promise<boolean>((resolve) => {
    const visit = connect(address, () => {
      visit.destroy()
      resolve(true)
    })
    visit.on('error', (error: NodeJS.ErrnoException) => resolve(!NOBODY.includes(error.code ?? '')))
  })
