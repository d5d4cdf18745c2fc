import type { LoginChannel } from '../../contract/people/peopleRecords'
import type { Context } from '../context'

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

export const logsInByEmailOnly = ({ login_channels }: { login_channels: LoginChannel[] }) =>
  login_channels.length > 0 && login_channels.every((channel) => channel === 'email')
