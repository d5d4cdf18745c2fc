import { parsePhoneNumberFromString } from 'libphonenumber-js/min'
import { ALLOWANCES, spendSmsOfServer } from '../api/allowances'
import type { Context } from '../context'

// Each SMS costs the operator money, and some numbers pay whoever has them for being written to.

/** Satellites and the like are in no country. */
function isWithinReach({ smsCountries }: Context['settings'], to: string) {
  const countries: string[] = parsePhoneNumberFromString(`+${to}`)?.getPossibleCountries() ?? []
  return countries.some((country) => smsCountries?.includes(country) ?? true)
}

/**
 * Why no SMS may go to this number now, if none may. The last half of a day's are codes, without which nobody gets in,
 * and the last quarter codes for numbers that have an account: strangers ask for any others.
 */
export async function refusalOfSms(
  context: Context,
  to: string,
  isCode: boolean,
): Promise<string | undefined> {
  if (context.settings.development) return undefined
  if (!isWithinReach(context.settings, to)) return 'We cannot send text messages to this number.'
  const share = !isCode ? 0.5 : (await context.records.findOne('priv_user', { username: to })) ? 1 : 0.75
  return (await spendSmsOfServer(context, share)) ? undefined : ALLOWANCES.smsOfServer.refusal
}
