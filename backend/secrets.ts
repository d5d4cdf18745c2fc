import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import type { Queries } from './database/database'
import { sql } from './database/sql'

/** Unguessable text that may stand in an address. */
export const randomToken = (bytes = 32) => randomBytes(bytes).toString('base64url')

/** What is stored in the place of a token, so that a copy of the database opens no door. */
export const digestOf = (text: string) => createHash('sha256').update(text).digest('base64url')

const CIPHER = 'aes-256-gcm'
const [IV_BYTES, TAG_BYTES] = [12, 16]

// The sealed text may be filed under the plain digest of the secret, so the key must be another one.
const keyFrom = (secret: string) => createHash('sha256').update('seal ').update(secret).digest()

/** `secret` must be long and random: whoever knows it can read the text. */
export function seal(text: string, secret: string): string {
  const iv = randomBytes(IV_BYTES)
  const cipher = createCipheriv(CIPHER, keyFrom(secret), iv)
  const sealed = [cipher.update(text), cipher.final()]
  return Buffer.concat([iv, cipher.getAuthTag(), ...sealed]).toString('base64')
}

export function unseal(sealed: string, secret: string): string {
  const bytes = Buffer.from(sealed, 'base64')
  const decipher = createDecipheriv(CIPHER, keyFrom(secret), bytes.subarray(0, IV_BYTES))
  decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
  return Buffer.concat([decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES)), decipher.final()]).toString()
}

/** A secret of this installation: made when it is first asked for, and then the same in every process. */
export async function keptSecret({ query }: Queries, name: string, make = randomToken): Promise<string> {
  const [kept] = await query<{ value: string }>(sql`select value from secret where name = ${name}`)
  if (kept) return kept.value
  await query(sql`insert into secret values (${name}, ${make()}) on conflict do nothing`)
  return keptSecret({ query }, name, make)
}
