import { z } from 'zod'
import { json, sql } from '../database/sql'
import { checked, malformed } from '../refusals'
import { type Operation, operation } from './answerCall'

const MAX_REPORT_LENGTH = 100_000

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
  const text = JSON.stringify(checked<unknown>(CHECKS[kind], body))
  if (text.length > MAX_REPORT_LENGTH) throw malformed('the report is too large', 413)
  return operation('open', async ({ query, caller }) => {
    const content = JSON.parse(caller && token ? text.replaceAll(token, '[token]') : text)
    await query(
      sql`insert into report (kind, person_id, content) values (${kind}, ${caller?.id}, ${json(content)})`,
    )
  })
}
