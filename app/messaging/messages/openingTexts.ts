import { wayOfBuyer } from '../../../contract/blur'
import type { Topic } from '../../../contract/deals/chatRecords'
import { wayText } from '../../deal/listing/distanceText'
import { type MessageArgs, translate } from '../../i18n/translate'
import { firstNameOf } from '../../people/names'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import type { Parties } from './parties'

const HINTS = {
  seller: [
    'chat_with_someone_to_help_sell_your_stuff',
    'the_more_you_chat_the_faster_you_will_sell',
    'tap_someone_name_above_to_see_their_stuff',
  ],
  buyer: ['chat_with_someone_to_find_out_more', 'make_your_transaction_secure_by_tapping_make_offer'],
  sellersHelper: ['help_seller_sell_to_buyer', 'chip_in_with_answers', 'help_coordinate_the_exchange'],
  otherHelper: ['help_someone', 'chip_in_with_questions', 'help_coordinate_the_exchange'],
} as const

const FROM_ITEM = {
  min: 'page.chat.injected_message.buyer_distance.min',
  mi: 'page.chat.injected_message.buyer_distance.mi',
  km: 'page.chat.injected_message.buyer_distance.km',
} as const

const hints = (reader: keyof typeof HINTS, args: MessageArgs) =>
  HINTS[reader].map((name) => translate(`page.chat.label.${name}`, args))

/** A member without an inviter is of the listing's team. */
export function hintsFor({
  viewer,
  owner,
  buyer,
  inviter,
}: Parties & { inviter: Parties['owner'] }): string[] {
  if (viewer === 'buyer') return hints('buyer', { NAME: firstNameOf(owner) })
  if (viewer === 'seller')
    // The last hint leads to a shop, which an anonymous buyer has not.
    return buyer
      ? hints('seller', { NAME: firstNameOf(buyer) }).slice(0, buyer.is_anonymous ? -1 : undefined)
      : []
  if (inviter && inviter.id !== owner?.id) return hints('otherHelper', { NAME: firstNameOf(inviter) })
  return hints('sellersHelper', { NAME: firstNameOf(owner), BUYER_NAME: firstNameOf(buyer) })
}

export function buyerLocationText(
  {
    buyer_shared_location: isShared,
    buyer_distance: metres,
  }: Pick<Topic, 'buyer_shared_location' | 'buyer_distance'>,
  buyer: Parties['buyer'],
  unit: DistanceUnit,
): string | null {
  const mfArgs = { BUYER_FIRST_NAME: firstNameOf(buyer) }
  if (!mfArgs.BUYER_FIRST_NAME) return null
  if (isShared === false) return translate('page.chat.injected_message.buyer_not_shared_location', mfArgs)
  if (typeof metres !== 'number') return null
  // An earlier version may have stored a shorter distance than is told today.
  return wayText(wayOfBuyer(metres), unit, FROM_ITEM, mfArgs)
}
