// An address belongs to an account when it is verified, or when the account has no other address or login. Any other was
// merely typed in, perhaps by mistake or as bait, and is given up when somebody else comes with it. A verified address
// that was changed keeps its rights until the new one is verified, and a week longer if the account has no number. So
// nobody can take over such an account with a stolen session or password, and a number has the last word.
import { z } from 'zod'
import { spendIfLeft, spendOwnAllowance } from '../api/allowances'
import { publishToPerson } from '../channels/publish'
import { writeAsSupport } from '../chats/directChats'
import type { Context } from '../context'
import { sql } from '../database/sql'
import type { Letter } from '../notices/delivery'
import { canSendMail, canSendSms, sendMail, trySms } from '../notices/outbox'
import { ownRecords } from '../people/people'
import { Refusal, tellThePerson } from '../refusals'
import { sendLink } from './accountLinks'
import { logsInByEmailOnly } from './loginChannels'
import { removePassword } from './passwords'

export const typedAddress = z.string().trim().max(254)

export const emailAddress = typedAddress.regex(z.regexes.html5Email, 'Expected an e-mail address')

export const formerAddressTable = `
  create table former_address (
    person_id text primary key,
    address text not null,
    is_verified boolean not null,
    created_at timestamptz not null default now()
  );
  create unique index on former_address (lower(address))`

/** Addresses are kept as typed and compared without case. */
const isSame = (one = '', other = '') => one.toLowerCase() === other.toLowerCase()

export interface OwnAddress {
  personId: string
  /** The address as it is stored: a look-alike that folds to the same letters may be somebody else's. */
  address: string
  isVerified: boolean
  isFormer: boolean
}

/** The addresses that belong to the account: the former one, if it still has its rights, and the one in the profile. */
export async function addressesOf(context: Context, personId: string): Promise<OwnAddress[]> {
  const { tolvane_user, priv_user } = await ownRecords(context, personId)
  const former = await context.query<OwnAddress>(sql`
    select person_id as "personId", address, true as "isVerified", true as "isFormer"
    from former_address where person_id = ${personId}`)
  const { email: address } = priv_user
  const isVerified = tolvane_user.email_verified
  const isOwn = isVerified || (former.length === 0 && logsInByEmailOnly(priv_user))
  return [...former, ...(address && isOwn ? [{ personId, address, isVerified, isFormer: false }] : [])]
}

/** The address by which the owner can take the account back from a thief, if it has one. */
export const addressOf = async (context: Context, personId: string): Promise<OwnAddress | undefined> =>
  (await addressesOf(context, personId))[0]

/** The id of the account in which the address stands, by right or not. */
export async function holderOfAddress({ query }: Context, address: string): Promise<string | undefined> {
  if (!address) return undefined
  const [holder] = await query<{ id: string }>(sql`
    select _id as id from priv_user where lower(email) = lower(${address})
    union all select person_id from former_address where lower(address) = lower(${address})`)
  return holder?.id
}

/** The account to which the address belongs. */
export async function ownerOfAddress(context: Context, address: string): Promise<OwnAddress | undefined> {
  const holderId = await holderOfAddress(context, address)
  const own = holderId ? await addressesOf(context, holderId) : []
  return own.find((it) => isSame(it.address, address))
}

async function writeAddress(
  { records, settings }: Context,
  personId: string,
  email: string,
  isVerified: boolean,
) {
  const should_blocked_for_not_email_verified = !!settings.demandVerifiedEmail && !!email && !isVerified
  await records.update({ recordType: 'tolvane_user', _id: personId }, { email_verified: isVerified })
  await records.update(
    { recordType: 'priv_user', _id: personId },
    { email, should_blocked_for_not_email_verified },
  )
}

/** Gives the account an address that has yet to be verified, or with the empty text none. */
export async function setAddress(context: Context, personId: string, email: string) {
  await writeAddress(context, personId, email, false)
  if (!email) return removePassword(context, personId)
  // Without mails left people get their account all the same, and can ask for this one later.
  await sendLink(context, 'verify-email', { personId, address: email }).catch((error) => {
    if (!(error instanceof Refusal)) throw error
  })
}

/** Mails a person one more link that verifies the address in their profile. */
export async function mailConfirmation(context: Context, personId: string): Promise<void> {
  const { email: address } = await context.records.require('priv_user', personId)
  if (!address) throw tellThePerson('Please add an e-mail address to your profile first.')
  await sendLink(context, 'verify-email', { personId, address })
}

/** Goes back to an address that belongs to the account, if that is not the one in the profile. */
export async function returnTo(context: Context, { personId, address, isVerified, isFormer }: OwnAddress) {
  if (!isFormer) return
  await writeAddress(context, personId, address, isVerified)
  await context.query(sql`delete from former_address where person_id = ${personId}`)
}

/** Takes the address out of an account into which it was merely typed; answers its owner when it has one. */
export async function freeAddress(context: Context, address: string): Promise<OwnAddress | undefined> {
  const owner = await ownerOfAddress(context, address)
  const typistId = owner ? undefined : await holderOfAddress(context, address)
  if (!typistId) return owner
  const own = await addressOf(context, typistId)
  if (own) await returnTo(context, own)
  else await setAddress(context, typistId, '')
  // It may have been the same person, on another device.
  await writeAsSupport(
    context,
    typistId,
    `Somebody has come with the e-mail address ${address}, which was not confirmed here yet. It is no longer in your ` +
      'account. Please see to your address in “Edit My Shop”: we write there before a deal ends.',
  )
}

/** Mails the owner of an account about a change that somebody with a stolen session could have made. */
export async function tellOwner(
  context: Context,
  { personId, address, isVerified }: OwnAddress,
  letter: Pick<Letter, 'subject' | 'text'>,
) {
  if (!isVerified || !canSendMail(context)) return
  await spendOwnAllowance(context, 'mails', personId)
  await sendMail(context, { to: address, ...letter })
}

/** Tells how to take the account back by its number, since whoever had the phone in hand may also read the mails. */
export async function textOwner(context: Context, number: string | undefined, news: string, more = '') {
  if (!number || !canSendSms(context) || !(await spendIfLeft(context, 'vitalNewsToNumber', number))) return
  const text =
    `${news}. If that was not you, deactivate your Tolvane account in the settings and at once log in again with this ` +
    `number: that unlinks PayPal and logs out everybody else.${more} If you have no Tolvane account, ignore this.`
  // Whoever has many accounts can cause any number of these.
  await trySms(context, { to: number, text }, 'codeForAccount')
}

/** The person's own change of address. */
export async function changeAddress(context: Context, personId: string, email: string) {
  const account = await context.records.require('priv_user', personId)
  if (isSame(email, account.email)) return
  const [own, newer] = await addressesOf(context, personId)
  if (!email && own) {
    if (own.isFormer && !newer) return returnTo(context, own)
    throw tellThePerson('We write to this address about your deals. You can change it, but not remove it.')
  }
  const owner = await freeAddress(context, email)
  const isOwn = owner?.personId === personId
  if (owner && !isOwn) throw tellThePerson('This e-mail address belongs to another account.')
  if (newer)
    throw tellThePerson(
      'The address of this account was changed this week. To go back to the former one, log out, choose "Forgot password" and give it there.',
    )
  if (isOwn) return returnTo(context, owner)
  if (own?.isVerified && !own.isFormer) await keepAsFormer(context, own, !!account.username)
  await setAddress(context, personId, email)
}

const COME_BACK_BY_ADDRESS =
  'log out of the app, choose "Forgot password" and give this address. ' +
  'Within a week that undoes the change and logs out every device. To change only the password is not enough.'

const COME_BACK_BY_NUMBER =
  ' If that is refused, log in with your phone number, deactivate your account in the settings, and at once log in with ' +
  'the number again: that logs out every other device.'

async function keepAsFormer(context: Context, own: OwnAddress, hasNumber: boolean) {
  await context.query(
    sql`insert into former_address (person_id, address) values (${own.personId}, ${own.address})`,
  )
  await tellOwner(context, own, {
    subject: 'The e-mail address of your account was changed',
    text:
      'The e-mail address of your Tolvane account has just been changed.\n\n' +
      `If that was not you, ${COME_BACK_BY_ADDRESS}${hasNumber ? COME_BACK_BY_NUMBER : ''}`,
  })
}

export async function markAddressVerified(context: Context, personId: string) {
  const { tolvane_user, priv_user } = await ownRecords(context, personId)
  if (tolvane_user.email_verified) return
  await writeAddress(context, personId, priv_user.email ?? '', true)
  await context.query(
    priv_user.username
      ? sql`delete from former_address where person_id = ${personId}`
      : sql`update former_address set created_at = now() where person_id = ${personId}`,
  )
  await publishToPerson(context, personId, {
    action: 'action_user_email_verified',
    ...(await ownRecords(context, personId)),
  })
}
