import { refuse, spendAllowance, spendOwnIfLeft } from '../api/allowances'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { mailboxOf, sendMail, sendSms } from '../notices/outbox'
import { digestOf, randomToken } from '../secrets'

export const LINK_LIFE = '24 hours'

/** Each purpose is also the first segment of its page's address. */
const MESSAGES = {
  'verify-email': {
    subject: 'Confirm your e-mail address',
    lead: 'Please confirm that this address belongs to your Tolvane account:',
  },
  'reset-password': {
    subject: 'Choose a new password',
    lead: 'Here you can choose a new password for your Tolvane account:',
  },
  'close-account': {
    subject: 'Confirm closing your account',
    lead: 'To close your Tolvane account for good, confirm it here:',
  },
}

export type LinkPurpose = keyof typeof MESSAGES

/**
 * Sends a link to an e-mail address or a phone number. That counts against the person's mails,
 * except for a forgotten password: anybody can ask for that, so it counts against the network that does.
 */
export async function sendLink(
  context: Context,
  purpose: LinkPurpose,
  { personId, address: to, isVerified }: Link & { isVerified?: boolean },
) {
  const { query, settings, network } = context
  // Whoever signs up as "name+anything" must not use up the links of somebody who has confirmed such an address.
  const receiver = isVerified ? to.toLowerCase() : mailboxOf(to)
  await spendAllowance(context, 'linksToReceiver', `${purpose} ${receiver}`)
  if (purpose === 'reset-password') await spendAllowance(context, 'forgottenOfNetwork', `${network}`)
  else if (!(await spendOwnIfLeft(context, 'mails', personId))) refuse('mails')
  const code = randomToken(24)
  await query(
    sql`insert into account_link (digest, person_id, purpose, address) values (${digestOf(code)}, ${personId}, ${purpose}, ${to})`,
  )
  const { subject, lead } = MESSAGES[purpose]
  const text = [
    lead,
    `${settings.publicUrl}${purpose}/${code}`,
    `The link works once, within ${LINK_LIFE}. If you did not ask for it, ignore this message.`,
  ].join('\n\n')
  if (to.includes('@')) await sendMail(context, { to, subject, text })
  else await sendSms(context, { to, text }, 'accountLink')
}

export interface Link {
  personId: string
  /** The e-mail address or phone number to which it was sent. */
  address: string
}

/** The link, if it still works. It ends when its address leaves the account. */
export async function findLink({ query }: Queries, purpose: LinkPurpose, code: string) {
  const [link] = await query<Link>(sql`
    select person_id as "personId", address from account_link join priv_user on _id = person_id
    where digest = ${digestOf(code)} and purpose = ${purpose} and created_at > now() - ${LINK_LIFE}::text::interval
      and (address in (email, username) or exists (
        select from former_address former where former.person_id = _id and former.address = account_link.address))`)
  return link
}

export const endLinksOf = ({ query }: Queries, personId: string) =>
  query(sql`delete from account_link where person_id = ${personId}`)

/** Ends a link that was used, and what was sent to the same address for the same purpose. Who reads another keeps theirs. */
export const endUsedLink = ({ query }: Queries, purpose: LinkPurpose, { personId, address }: Link) =>
  query(sql`
    delete from account_link where person_id = ${personId} and purpose = ${purpose} and address = ${address}`)
