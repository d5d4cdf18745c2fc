import { LINK_LIFE } from './accounts/accountLinks'
import { KNOWN_NETWORK_MEMORY } from './accounts/knownNetworks'
import { forgetHomesOfClosed } from './accounts/leaving'
import { removeLostVisitors } from './accounts/lostVisitors'
import { WRONG_PASSWORD_MEMORY } from './accounts/passwords'
import { KEEP_ANSWERS_MINUTES } from './api/keptAnswers'
import { removeUnusedAssets } from './assets/unusedAssets'
import { withholdClosed } from './assets/withheldAssets'
import { isAlive } from './channels/presence'
import { MAIL_PAUSE } from './chats/notices'
import { remindOfUnanswered } from './chats/reminders'
import type { Context, Services } from './context'
import { identifier, sql } from './database/sql'
import { standInForSilentSides } from './deals/ratings'
import { attendToWaitingDeals } from './deals/timeouts'
import { SEARCHES_COUNT_DAYS } from './feeds/trendingSearches'
import { writeBoostPrompts } from './listings/boosts'
import { OLDEST_COUNTED_DAYS } from './listings/views'
import { deliverLetters } from './notices/delivery'
import { tellOfNewListings, tellOfTrends } from './notices/weeklyNews'
import { voidForgottenOrders } from './payPal/orders'
import { settlePayments } from './payPal/payments'
import { endUnusedSessions } from './people/sessions'
import { TOUCHED } from './records/rows'

const DAILY = 24 * 60

interface Chore {
  everyMinutes: number
  /** Every process runs it, and at each start, so running it twice must do no harm. */
  run(context: Context): Promise<unknown>
}

const forget = (table: string, age: string, everyMinutes = DAILY): Chore => ({
  everyMinutes,
  run: ({ query }) =>
    query(sql`delete from ${identifier(table)} where created_at < now() - ${age}::text::interval`),
})

export const chores = {
  keptAnswers: forget('kept_answer', `${KEEP_ANSWERS_MINUTES} minutes`, 1),
  phoneCodes: forget('phone_code', '1 day'),
  wrongPasswords: forget('wrong_password', WRONG_PASSWORD_MEMORY),
  knownNetworks: forget('known_network', KNOWN_NETWORK_MEMORY),
  accountLinks: forget('account_link', LINK_LIFE),
  outbox: forget('outbox', '7 days'),
  letters: { everyMinutes: 5 / 60, run: async ({ afterCommit }) => afterCommit(deliverLetters) },
  // A service that fails over a weekend must not swallow the news that a deal is to end.
  undeliverableLetters: {
    everyMinutes: 60,
    run: ({ query }) =>
      query(sql`
        delete from letter
        where created_at < now() - case kind when 'push' then interval '1 day' else interval '7 days' end`),
  },
  allowances: {
    everyMinutes: 60,
    run: ({ query }) => query(sql`delete from allowance where ends_at < now()`),
  },
  formerAddresses: {
    everyMinutes: DAILY,
    run: ({ query }) =>
      query(sql`
        delete from former_address using tolvane_user
        where _id = person_id and fields->>'email_verified' = 'true' and created_at < now() - interval '7 days'`),
  },
  countedViews: forget('counted_view', `${OLDEST_COUNTED_DAYS + 2} days`),
  reports: forget('report', '90 days'),
  searches: forget('search_made', `${SEARCHES_COUNT_DAYS} days`),
  trendNews: { everyMinutes: 10, run: tellOfTrends },
  listingNews: { everyMinutes: 10, run: tellOfNewListings },
  boostPrompts: { everyMinutes: 60, run: writeBoostPrompts },
  waitingDeals: { everyMinutes: 1, run: async ({ afterCommit }) => afterCommit(attendToWaitingDeals) },
  loneRatings: { everyMinutes: 1, run: standInForSilentSides },
  // Two people may stand at a meeting and wait until the money is there.
  duePayments: { everyMinutes: 10 / 60, run: async ({ afterCommit }) => afterCommit(settlePayments) },
  forgottenOrders: { everyMinutes: 10, run: voidForgottenOrders },
  chatMails: forget('chat_mail', MAIL_PAUSE),
  unansweredMessages: { everyMinutes: 60, run: async ({ afterCommit }) => afterCommit(remindOfUnanswered) },
  unusedSessions: { everyMinutes: DAILY, run: endUnusedSessions },
  lostVisitors: { everyMinutes: DAILY, run: async ({ afterCommit }) => afterCommit(removeLostVisitors) },
  unusedAssets: { everyMinutes: DAILY, run: async ({ afterCommit }) => afterCommit(removeUnusedAssets) },
  closedHomes: { everyMinutes: DAILY, run: async ({ afterCommit }) => afterCommit(forgetHomesOfClosed) },
  closedMedia: { everyMinutes: DAILY, run: async ({ afterCommit }) => afterCommit(withholdClosed) },
  deadConnections: {
    everyMinutes: DAILY,
    run: ({ query }) => query(sql`delete from event_connection where not ${isAlive}`),
  },
  snooze: {
    everyMinutes: DAILY,
    run: ({ query }) =>
      query(sql`
        update tolvane_user set fields = fields || '{"is_snoozed": true}',
          ${TOUCHED}
        where fields->'is_snoozed' = 'false'
          and _id in (select id from person where last_seen_at < now() - interval '30 days')
          and _id not in (select _id from priv_user where fields->'is_internal_user' = 'true')`),
  },
  // The embedded database has no daemon that would clear out dead rows and refresh the planner's figures.
  vacuum: {
    everyMinutes: 60,
    async run({ settings, afterCommit }) {
      if (!settings.databaseUrl) afterCommit(({ database }) => database.query(sql`vacuum analyze`))
    },
  },
} satisfies Record<string, Chore>

/** Starts all chores, and returns the function that stops them. */
export function startChores(services: Services): () => void {
  const timers = Object.entries<Chore>(chores).map(([name, chore]) => {
    // Without a `kind`: a chore that found nothing to do would begin as a reader the next time, and its first write
    // would leave an error in the database's log.
    const run = () => services.inBackground(`The chore "${name}"`, () => services.transaction(chore.run))
    run()
    return setInterval(run, chore.everyMinutes * 60_000).unref()
  })
  return () => timers.forEach(clearInterval)
}
