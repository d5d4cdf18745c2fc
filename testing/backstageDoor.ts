import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { deserialize, serialize } from 'node:v8'
import { broadcast } from '../backend/channels/broadcast'
import { publishToInbox, publishToPerson } from '../backend/channels/publish'
import type { Chat } from '../backend/chats/members'
import { type Draft, postMessages } from '../backend/chats/postMessages'
import { chores } from '../backend/chores'
import type { Context, Services } from '../backend/context'
import { sql } from '../backend/database/sql'
import { issueBranchPath } from '../backend/links/links'
import { giveWebName } from '../backend/links/webNames'
import { writeKeywords } from '../backend/listings/keywords'
import { sendMail, sendSms } from '../backend/notices/outbox'
import { sendPush } from '../backend/notices/push'
import { createPerson } from '../backend/people/people'
import { openSession } from '../backend/people/sessions'
import { randomToken } from '../backend/secrets'

/** Functions of the back end that tests may run, each in a transaction of its own. Add what you need. */
const operations = {
  createPerson,
  openSession,
  publishToPerson,
  publishToInbox,
  postMessages,
  sendPush,
  sendMail,
  sendSms,
  issueBranchPath,
  giveWebName,
  writeKeywords,
  /** As a lost network does: the sessions go on. */
  async dropConnections(context: Context, personId: string) {
    const sessions = await context.query<{ digest: string }>(
      sql`select digest from session where person_id = ${personId}`,
    )
    await broadcast(context, { kind: 'ended', sessions: sessions.map(({ digest }) => digest) })
  },
  /** How many statements a posting sends itself and through the record store. */
  async countStatementsOfPosting(context: Context, ...posting: [Chat, Draft[]]) {
    let count = 0
    const query: Context['query'] = (statement) => {
      count++
      return context.query(statement)
    }
    const records = Object.assign(Object.create(context.records), { query })
    await postMessages({ ...context, query, records }, ...posting)
    return count
  },
  runChore: (context: Context, name: keyof typeof chores) => chores[name].run(context),
  query: ({ query }: Context, texts: string[], values: unknown[]) =>
    query(sql(Object.assign(texts, { raw: texts }), ...values)),
}

export type Operations = typeof operations

/**
 * A second server beside the back end of a test run, through which tests reach its inside. The product's own
 * server has no such door.
 */
export async function openBackstage(services: Services) {
  const path = `/${randomToken()}`
  const server = createServer(async (request, response) => {
    if (request.url !== path) return response.writeHead(404).end()
    const { target, name, args } = deserialize(await buffer(request))
    const outcome = await services
      .transaction<unknown>((context) =>
        target === 'records'
          ? Reflect.get(context.records, name).apply(context.records, args)
          : Reflect.get(operations, name)(context, ...args),
      )
      .then(
        (result) => ({ result }),
        (error) => ({ failure: String(error) }),
      )
    response.end(serialize(outcome))
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`,
    close: () => server.close(),
  }
}
