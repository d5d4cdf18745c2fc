import { createPrivateKey, type KeyObject } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { z } from 'zod'

export interface FirebaseSettings {
  projectId: string
  /** The service account that sends, and the key that signs for it. */
  account: string
  keyId: string
  key: KeyObject
  tokenUrl: string
  apiUrl: string
}

const attempt = <Result>(work: () => Result) => {
  try {
    return work()
  } catch {
    return undefined
  }
}

const serviceAccount = z.object({
  project_id: z.string(),
  client_email: z.string(),
  private_key_id: z.string(),
  private_key: z
    .string()
    .transform((pem) => attempt(() => createPrivateKey(pem)))
    .pipe(z.custom<KeyObject>((key) => !!key)),
  token_uri: z.url({ protocol: /^https?$/ }),
})

/** Reads the key file of a service account. Its errors give no reasons, which could quote the key. */
export function readServiceAccount(path: string): FirebaseSettings {
  const refuse = (what: string) =>
    new Error(`The file ${path}, which FIREBASE_SERVICE_ACCOUNT names, ${what}.`)
  const text = attempt(() => readFileSync(path, 'utf8'))
  if (text === undefined) throw refuse('cannot be read')
  const { data: file, error } = serviceAccount.safeParse(attempt(() => JSON.parse(text)) ?? {})
  if (error) throw refuse(`has no valid ${error.issues.map(({ path: [name] }) => name).join(', ')}`)
  return {
    projectId: file.project_id,
    account: file.client_email,
    keyId: file.private_key_id,
    key: file.private_key,
    tokenUrl: file.token_uri,
    apiUrl: 'https://fcm.googleapis.com',
  }
}
