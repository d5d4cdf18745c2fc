import type { SocialProvider } from '../../contract/people/account'
import type { LoginChannel } from '../../contract/people/peopleRecords'
import { dropLinks } from '../chats/inboxRows'
import type { Context } from '../context'
import { sql } from '../database/sql'

export async function setLoginChannel(
  { records }: Context,
  personId: string,
  channel: LoginChannel,
  isOpen: boolean,
) {
  const account = await records.require('priv_user', personId)
  if (account.login_channels.includes(channel) === isOpen) return
  const others = account.login_channels.filter((other) => other !== channel)
  await records.update(account, { login_channels: isOpen ? [...others, channel] : others })
}

export const markProven = (
  { records }: Context,
  personId: string,
  provider: SocialProvider,
  isProven: boolean,
) => records.update({ recordType: 'tolvane_user', _id: personId }, { [`${provider}_verified`]: isProven })

/**
 * Ends what somebody who was in the account may have prepared to come back, or to read on: logins by providers and links
 * into chats. A login whose provider vouches for the account's address opens it again.
 */
export async function closeSideDoors(context: Context, personId: string) {
  const logins = await context.query<{ provider: SocialProvider }>(
    sql`update social_identity set is_ended = true where person_id = ${personId} returning provider`,
  )
  for (const { provider } of logins) {
    await setLoginChannel(context, personId, provider, false)
    await markProven(context, personId, provider, false)
  }
  await dropLinks(context, sql`tolvane_user = ${personId}`)
}

export const logsInByEmailOnly = ({ login_channels }: { login_channels: LoginChannel[] }) =>
  login_channels.length > 0 && login_channels.every((channel) => channel === 'email')
