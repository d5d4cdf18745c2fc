import { z } from 'zod'
import { LONGEST_DESCRIPTION } from '../../contract/listings/listings'
import type { UserChanges } from '../../contract/people/account'
import {
  formatDisplayFullName,
  fullNameNotReserved,
  LONGEST_SHOWN_NAME,
  NAME_REFUSED,
  validateFullName,
} from '../../contract/people/nameRules'
import { DM_CONTROLS, NOTIFICATION_SWITCHES, PRIVACY_SWITCHES } from '../../contract/people/peopleRecords'
import { holdsAddress } from '../../contract/plainWords'
import type { Call } from '../api/call'
import { requireAsset } from '../assets/assets'
import { sql } from '../database/sql'
import { eachOptional, name, optional, point, text } from '../functions/checks'
import { isAnyUnsent } from '../payPal/accounts'
import { movePerson } from '../people/people'
import { notAllowed, tellThePerson } from '../refusals'
import { announceNewcomer } from '../social/addressBooks'
import { changeAddress, emailAddress, typedAddress } from './emailAddresses'

export const fullName = name(200)

const line = optional(text(500))
const dmControl = z.enum(DM_CONTROLS)

/** Everything that people may change about themselves. Any other key is dropped here. */
export const userChanges = z.object({
  ...eachOptional([...NOTIFICATION_SWITCHES, ...PRIVACY_SWITCHES], z.boolean()),
  full_name: optional(fullName),
  introduction: optional(text(LONGEST_DESCRIPTION)),
  shop_name: optional(name(500)),
  website_url: optional(text(2000).trim()),
  email: optional(typedAddress),
  facebook_email: optional(typedAddress),
  intercom_id: line,
  campaign: line,
  campaign_tags: line,
  channel: line,
  paypal_client_meta_id: line,
  lastPushRatingTimestamp: optional(z.number()),
  rating_dialog_displayed_count: optional(z.int().min(0)),
  app_tracking_allowed: line,
  language_code: line,
  profile_pic_asset_name: line,
  profile_cover_pic_asset_name: line,
  dm_control: optional(z.union([dmControl, z.tuple([dmControl])])),
  geo: optional(point),
})

/** What others see of a name; nothing for one that is blank or reserved. */
export function displayNamesOf(name = '') {
  if (!validateFullName(name)) return {}
  const display_full_name = formatDisplayFullName(name)
  return { display_full_name, display_first_name: display_full_name.split(' ')[0] }
}

export const reservedName = () => tellThePerson(NAME_REFUSED)

/** Refuses a reserved name for a shop or a group, which others see in full, unlike a person's. */
export function demandShowable(name: string) {
  if (!fullNameNotReserved(name)) throw reservedName()
  if (holdsAddress(name)) throw tellThePerson('Please choose a name without a web or e-mail address in it.')
}

/** Without a name the picture stays as it is; the empty name removes it. */
export const pictureNamed = async (call: Call<'open'>, name: string | undefined) =>
  name === undefined ? undefined : name ? requireAsset(call, name, 'image', call.caller?.id) : null

const isWebAddress = (address: string) => z.url({ protocol: /^https?$/ }).safeParse(address).success

/** Messages and letters call people by their names, and "Released" would say something else than "Eva T.". */
async function demandSteadyName(call: Call, name?: string) {
  const { display_full_name: next } = displayNamesOf(name)
  // Every start of the app saves something, but no name.
  if (!next) return
  const { display_full_name: shown } = await call.records.require('tolvane_user', call.caller.id)
  if (
    shown &&
    next !== shown &&
    (await isAnyUnsent(call, sql`${call.caller.id} in (product_owner, product_buyer)`))
  )
    throw tellThePerson(
      'You can change your name once everything that is paid by PayPal is handed over or sent.',
    )
}

export async function updateUser(call: Call, changes: UserChanges) {
  const { records, caller } = call
  const {
    full_name,
    introduction,
    shop_name,
    website_url,
    email,
    intercom_id,
    campaign,
    campaign_tags,
    channel,
    profile_pic_asset_name,
    profile_cover_pic_asset_name,
    dm_control,
    geo,
    ...privateFields
  } = changes

  if (shop_name) demandShowable(shop_name)
  if (shop_name && shop_name.length > LONGEST_SHOWN_NAME)
    throw tellThePerson(`Please choose a name of ${LONGEST_SHOWN_NAME} characters at most for your shop.`)
  if (website_url && !isWebAddress(website_url)) throw tellThePerson('This is not a web address.')
  if (email && !emailAddress.safeParse(email).success) throw tellThePerson('This is not an e-mail address.')
  if (email && caller.isAnonymous) throw notAllowed()

  await demandSteadyName(call, full_name)
  if (email !== undefined) await changeAddress(call, caller.id, email)
  if (geo) await movePerson(call, caller.id, geo)
  if (changes.dont_discover_me_by_phone_number === false) await announceNewcomer(call, caller.id)
  return {
    tolvane_user: await records.update(
      { recordType: 'tolvane_user', _id: caller.id },
      {
        ...displayNamesOf(full_name),
        introduction,
        shop_name,
        website_url,
        intercomId: intercom_id,
        campaign,
        campaignTags: campaign_tags,
        channel,
        last_push_rating: changes.lastPushRatingTimestamp,
        profilePic: await pictureNamed(call, profile_pic_asset_name),
        profileCoverPic: await pictureNamed(call, profile_cover_pic_asset_name),
      },
    ),
    priv_user: await records.update(
      { recordType: 'priv_user', _id: caller.id },
      {
        ...privateFields,
        fullName: full_name,
        dm_control: typeof dm_control === 'string' ? [dm_control] : dm_control,
      },
    ),
  }
}
