import type { SocialProvider } from '../../contract/people/account'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { createPerson } from '../people/people'
import { isPlayed } from '../providers'
import { namedRefusal, tellThePerson } from '../refusals'
import { SUPPORT_ID } from '../seed/basics'
import { PROVIDER_NAMES } from '../signIn/providers'
import { checkStandInToken } from '../signIn/standInTokens'
import { askProvider } from '../signIn/tokenChecks'
import {
  addressesOf,
  freeAddress,
  markAddressVerified,
  ownerOfAddress,
  setAddress,
  tellOwner,
} from './emailAddresses'
import { logIn } from './logIn'
import { markProven, setLoginChannel } from './loginChannels'
import { removePassword } from './passwords'
import { tellOfThrowOut, throwOut } from './takingBack'

/** Gives somebody who has proved that the address is theirs the account to which it belongs, if there is one. */
async function claimAddress(context: Context, address: string): Promise<string | undefined> {
  const owner = await freeAddress(context, address)
  if (!owner) return undefined
  const { personId, isVerified, isFormer } = owner
  if (personId === SUPPORT_ID) throw tellThePerson('Support logs in with its password alone.')
  // Whoever still reads the former mailbox may take the account back, but not share it.
  if (isFormer)
    throw tellThePerson(
      'The address of this account was changed. Please log in with the new one. To undo the change, choose "Forgot password" and give this one.',
    )
  if (!isVerified) {
    // A stranger may have signed up with this address. If they were suspended, that must not keep out its owner.
    const { active_state } = await context.records.require('priv_user', personId)
    if (active_state === 'suspended') return void (await setAddress(context, personId, ''))
    // Else they would share the account with the owner, and get the money.
    await removePassword(context, personId)
    await throwOut(context, personId)
    await markAddressVerified(context, personId)
    await tellOfThrowOut(
      context,
      personId,
      'You have confirmed your e-mail address by logging in, so its password has ended.',
    )
  }
  return personId
}

/**
 * The mailboxes that a provider runs itself. For any other address it vouches if somebody could read that once, so a
 * login that was ended to keep a thief out stays ended.
 */
const OWN_MAILBOXES: Partial<Record<SocialProvider, RegExp>> = {
  google: /@(gmail|googlemail)\.com$/i,
  apple: /@(icloud|me|mac)\.com$/i,
}

async function tellOfLogin(context: Context, personId: string, provider: SocialProvider) {
  const name = PROVIDER_NAMES[provider]
  for (const own of await addressesOf(context, personId))
    await tellOwner(context, own, {
      subject: `Somebody has logged in to your account with ${name}`,
      text: `From now on, ${name} opens your Tolvane account.\n\nIf that was not you, choose "Forgot password" in the app. That ends this login, and logs out every device.`,
    })
}

export async function logInWithProvider(
  call: Call<'open'>,
  provider: SocialProvider,
  token: string,
  { country_code: countryCode, email }: { country_code?: string; email?: string },
) {
  const { settings, query } = call
  const { subject, verifiedEmail } = await (isPlayed(settings, provider)
    ? checkStandInToken(call, provider, token)
    : call.outside('identity', () => askProvider(settings, provider, token)))

  const [known] = await query<{ person_id: string; is_ended: boolean }>(
    sql`select person_id, is_ended from social_identity where provider = ${provider} and subject = ${subject}`,
  )
  if (known && !known.is_ended) return logIn(call, known.person_id)

  const mayClaim = verifiedEmail && (!known || OWN_MAILBOXES[provider]?.test(verifiedEmail))
  const claimedId = mayClaim ? await claimAddress(call, verifiedEmail) : undefined
  // A second account would keep the person from their things, and could not even take the address.
  if (!claimedId && known)
    throw tellThePerson(
      'This login has ended, to keep others out. Please log in with your e-mail address or phone number. If you have no password, choose "Forgot password".',
    )
  if (!claimedId && email && (await ownerOfAddress(call, email))) throw namedRefusal('user duplicated')
  const newcomer = {
    anonymous: false,
    profile: { countryCode, email_verified: !!verifiedEmail },
    account: { email: verifiedEmail },
  }
  const personId = claimedId || (await createPerson(call, newcomer)).priv_user._id
  await query(sql`
    insert into social_identity values (${provider}, ${subject}, ${personId})
    on conflict (provider, subject) do update set person_id = excluded.person_id, is_ended = false`)
  if (claimedId) await tellOfLogin(call, claimedId, provider)
  await setLoginChannel(call, personId, provider, true)
  await markProven(call, personId, provider, true)
  return logIn(call, personId, { isNew: !claimedId })
}
