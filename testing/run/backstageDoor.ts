import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { deserialize, serialize } from 'node:v8'
import { closeAccount } from '../../backend/accounts/leaving'
import { publishToInbox, publishToPerson } from '../../backend/channels/publish'
import { postMessages } from '../../backend/chats/postMessages'
import { chores } from '../../backend/chores'
import type { Context, Services } from '../../backend/context'
import { sql } from '../../backend/database/sql'
import { takeOffSale } from '../../backend/deals/offSale'
import { issueBranchPath } from '../../backend/links/links'
import { giveWebName } from '../../backend/links/webNames'
import { announceListing } from '../../backend/listings/announcing'
import { writeKeywords } from '../../backend/listings/keywords'
import { sendMail, sendSms } from '../../backend/notices/outbox'
import { sendPush } from '../../backend/notices/push'
import { createPerson } from '../../backend/people/people'
import { dropConnectionsOf, openSession } from '../../backend/people/sessions'
import { randomToken } from '../../backend/secrets'
import type { LatLng } from '../../contract/values'

/** Makes `work` return how many statements it sends, by itself and through the record store. */
const countingStatements =
  <Arguments extends unknown[]>(work: (context: Context, ...args: Arguments) => Promise<unknown>) =>
  async (context: Context, ...args: Arguments) => {
    let count = 0
    const query: Context['query'] = (statement) => {
      count++
      return context.query(statement)
    }
    const records = Object.assign(Object.create(context.records), { query })
    await work({ ...context, query, records }, ...args)
    return count
  }

const [ROWS, COLUMNS] = [16, 43]
let placesGiven = 0

/**
 * A place on the open sea between 30° and 61° south, 2° from the next one. Blurring changes both its numbers, so a test
 * can tell the true place from the shown one.
 */
async function nextPlace(): Promise<LatLng> {
  const number = placesGiven++
  return {
    lat: -30.271828 - 2 * (number % ROWS),
    lng: -169.318309 + 2 * (Math.floor(number / ROWS) % COLUMNS),
  }
}

/** Functions of the back end that tests may run, each in a transaction of its own. Add what you need. */
const operations = {
  nextPlace,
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
  /** Breaks a person's event connections, as a lost network does. */
  dropConnections: dropConnectionsOf,
  countStatementsOfPosting: countingStatements(postMessages),
  countStatementsOfAnnouncing: countingStatements(announceListing),
  countStatementsOfRemoving: countingStatements(takeOffSale),
  countStatementsOfClosing: countingStatements(closeAccount),
  runChore: (context: Context, name: keyof typeof chores) => chores[name].run(context),
  query: ({ query }: Context, texts: string[], values: unknown[]) =>
    query(sql(Object.assign(texts, { raw: texts }), ...values)),
}

export type Operations = typeof operations

/** Runs an operation, and waits for what it leaves until after its commit: some chores do all their work there. */
async function perform(services: Services, target: string, name: string, args: unknown[]) {
  const { result, effects } = await services.transaction(async (context) => {
    const effects: Parameters<Context['afterCommit']>[0][] = []
    const afterCommit: Context['afterCommit'] = (effect) => effects.push(effect)
    const result: unknown = await (target === 'records'
      ? Reflect.get(context.records, name).apply(context.records, args)
      : Reflect.get(operations, name)({ ...context, afterCommit }, ...args))
    return { result, effects }
  })
  for (const effect of effects) await effect(services)
  return result
}

/**
 * A second server beside the back end of a test run, through which tests reach its inside. The product's own
 * server has no such door.
 */
export async function openBackstage(services: Services) {
  const path = `/${randomToken()}`
  const server = createServer(async (request, response) => {
    if (request.url !== path) return response.writeHead(404).end()
    const { target, name, args } = deserialize(await buffer(request))
    const outcome = await perform(services, target, name, args).then(
      (result) => ({ result }),
      (error) => ({ failure: String(error) }),
    )
    response.end(serialize(outcome))
  })
  // Only the tests' side ends connections: a request that met the end of one would be lost.
  server.keepAliveTimeout = 0
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`,
    close: () => server.close(),
  }
}
