import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { type Asker, threadWork } from '../waitingLines'

/** 32 MB and some tenths of a second. Each hash names its own cost, so this can be raised at any time. */
const COST = { N: 2 ** 15, r: 8, p: 3 }
const KEY_BYTES = 32

const derive = (asker: Asker, password: string, salt: string, cost: typeof COST) =>
  threadWork(
    asker,
    () =>
      new Promise<Buffer>((resolve, reject) =>
        // Keyboards differ in how they compose an accented letter.
        scrypt(
          password.normalize('NFKC'),
          salt,
          KEY_BYTES,
          { ...cost, maxmem: 256 * cost.N * cost.r },
          (error, key) => (error ? reject(error) : resolve(key)),
        ),
      ),
  )

/** Slow on purpose: never while a transaction is open. */
export async function hashPassword(password: string, asker: Asker = {}): Promise<string> {
  const salt = randomBytes(16).toString('base64url')
  const key = await derive(asker, password, salt, COST)
  return ['scrypt', COST.N, COST.r, COST.p, salt, key.toString('base64url')].join('$')
}

export async function matchesHash(password: string, hash: string, asker: Asker): Promise<boolean> {
  const [, N, r, p, salt = '', key = ''] = hash.split('$')
  const derived = await derive(asker, password, salt, { N: Number(N), r: Number(r), p: Number(p) })
  return timingSafeEqual(derived, Buffer.from(key, 'base64url'))
}
