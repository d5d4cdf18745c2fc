import { z } from 'zod'
import { json, sql } from '../database/sql'
import { checked } from '../refusals'
import { type Operation, operation } from './answerCall'

const CHECKS = {
  track: z.object({
    name: z.string().min(1).max(200),
    attributes: z.record(z.string(), z.unknown()).nullish(),
  }),
  crash: z.record(z.string(), z.unknown()),
}

/** Stores an analytics event or a crash report, without the sender's token should it have slipped in. */
export function reportOperation(
  kind: keyof typeof CHECKS,
  body: unknown,
  token: string | undefined,
): Operation {
  const withoutToken = (_: string, value: unknown) =>
    token && typeof value === 'string' ? value.replaceAll(token, '[token]') : value
  const content = JSON.parse(JSON.stringify(checked<unknown>(CHECKS[kind], body), withoutToken))
  return operation('open', async ({ query, caller }) => {
    await query(
      sql`insert into report (kind, person_id, content) values (${kind}, ${caller?.id}, ${json(content)})`,
    )
  })
}
