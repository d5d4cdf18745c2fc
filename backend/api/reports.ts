import { z } from 'zod'
import { json, sql } from '../database/sql'
import { checked } from '../refusals'
import { demandAllowance, spendAllowance } from './allowances'
import { type Operation, operation } from './answerCall'
import type { Call } from './call'

const CHECKS = {
  track: z.object({
    name: z.string().min(1).max(200),
    attributes: z.record(z.string(), z.unknown()).nullish(),
  }),
  crash: z.record(z.string(), z.unknown()),
}

export const REPORTS = ['track', 'crash'] as const

/** One report in so many pays for them all: to write a count with each would cost more than the report. */
const REPORTS_PER_PAYMENT = 20

async function payForReport(call: Call<'open'>, bytes: number) {
  const pays = Math.random() * REPORTS_PER_PAYMENT < 1
  if (pays) await spendAllowance(call, 'reports', 'of all', bytes * REPORTS_PER_PAYMENT)
  else await demandAllowance(call, 'reports', 'of all', bytes)
}

/** Stores an analytics event or a crash report, without the sender's token should it have slipped in. */
export function reportOperation(
  kind: (typeof REPORTS)[number],
  body: unknown,
  token: string | undefined,
): Operation {
  const withoutToken = (_: string, value: unknown) =>
    token && typeof value === 'string' ? value.replaceAll(token, '[token]') : value
  const content = JSON.parse(JSON.stringify(checked<unknown>(CHECKS[kind], body), withoutToken))
  return operation('open', async (call) => {
    await payForReport(call, JSON.stringify(content).length)
    await call.query(
      sql`insert into report (kind, person_id, content) values (${kind}, ${call.caller?.id}, ${json(content)})`,
    )
  })
}
