import { placeOfBuyer, wayOfBuyer } from '../../../contract/blur'
import type { RecordOf } from '../../../contract/records'
import type { AnyPoint } from '../../../contract/values'
import { calculateDistanceInMeter, METRES_PER } from '../../i18n/distance'
import { formatNumber } from '../../i18n/numbers'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import { formatDisplayWalkingTime, formatDistanceToHumanWalkingTime } from '../../i18n/walkingTime'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { PRODUCT_DETAIL_MAX_WALKING_TIME_TO_SHOW } from '../../store/vocabulary/limits'

type Place = Pick<RecordOf<'product'>, 'display_geo' | 'geo'>

const FROM_YOU = {
  min: 'page.item_feed.label.min_walk_from_you',
  mi: 'page.product_details.label.distance_away.mi',
  km: 'page.product_details.label.distance_away.km',
} as const

/** In minutes while it is a walk, else in the person's unit. */
export function wayText(
  metres: number,
  unit: DistanceUnit,
  mfKeys: Record<'min' | DistanceUnit, MessageKey>,
  mfArgs?: MessageArgs,
): string | null {
  if (Number.isNaN(metres)) return null
  if (formatDistanceToHumanWalkingTime(metres) <= PRODUCT_DETAIL_MAX_WALKING_TIME_TO_SHOW)
    return formatDisplayWalkingTime({ distance: metres, mfKey: mfKeys.min, mfArgs })
  const DISTANCE = metres / METRES_PER[unit]
  const FORMATTED_DISTANCE = formatNumber({ number: DISTANCE, digits: 1, ceiling: true })
  return translate(mfKeys[unit], { ...mfArgs, DISTANCE, FORMATTED_DISTANCE })
}

/** The blurred point, for the owner too: everybody sees the same place and the same distance to it. */
export const shownPlaceOf = ({ display_geo, geo }: Place) => display_geo ?? geo

/** How far a listing is from the viewer. In a chat the owner reads the same distance as the buyer. */
export function distanceText(
  from: AnyPoint | null | undefined,
  listing: Place,
  unit: DistanceUnit,
): string | null {
  const to = shownPlaceOf(listing)
  if (!from || !to) return null
  return wayText(wayOfBuyer(calculateDistanceInMeter(placeOfBuyer(from), to)), unit, FROM_YOU)
}
