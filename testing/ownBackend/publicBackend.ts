import { ALLOWANCES } from '../../backend/api/allowances'
import { sql } from '../../backend/database/sql'
import { toWire } from '../../contract/wire/wire'
import { openWebhook } from '../outside/webhook'
import type { Person } from '../people'
import { startTestBackend } from './testBackend'

/** A back end with a public address, behind a proxy on this machine. Its mails and SMS go to `webhook`. */
export async function startPublicBackend() {
  const webhook = await openWebhook()
  const backend = await startTestBackend({
    development: false,
    trustedProxies: ['loopback'],
    mailWebhookUrl: webhook.url,
    smsWebhookUrl: webhook.url,
  })
  const { services, url } = backend

  return {
    backend,
    origin: new URL(url).origin,
    webhook,

    /** Returns the refusal's text, or "OK". */
    async callFrom(forwardedFor: string, name: string, argument: object) {
      const response = await fetch(`${url}api/fn`, {
        method: 'POST',
        headers: { 'X-Forwarded-For': forwardedFor },
        body: JSON.stringify(toWire({ name: `tolvane:${name}`, args: [argument] })),
      })
      return (await response.json()).error?.message ?? 'OK'
    },

    /** Uses up an allowance except for `left`. Where visitors have a lower limit, that is the one that counts. */
    useUp(name: keyof typeof ALLOWANCES, subject: string, left: number) {
      const { most, visitor = most }: { most: number; visitor?: number } = ALLOWANCES[name]
      return services.database.query(sql`
        insert into allowance values (${`${name} ${subject}`}, ${visitor - left}, now() + interval '1 hour')
        on conflict (key) do update set used = excluded.used`)
    },

    confirm: ({ id }: Person, by: 'email_verified' | 'mobile_verified' = 'email_verified') =>
      services.transaction(({ records }) =>
        records.update({ recordType: 'tolvane_user', _id: id }, { [by]: true }),
      ),

    async stop() {
      await backend.stop()
      webhook.close()
    },
  }
}
