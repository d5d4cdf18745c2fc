import type { RecordOf } from '../../../contract/records'
import type { AnyPoint } from '../../../contract/values'
import { calculateDistanceInMeter, METRES_PER } from '../../i18n/distance'
import { formatNumber } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import { formatDisplayWalkingTime, formatDistanceToHumanWalkingTime } from '../../i18n/walkingTime'
import { PRODUCT_DETAIL_MAX_WALKING_TIME_TO_SHOW } from '../../store/vocabulary/limits'

type Place = Pick<RecordOf<'product'>, 'display_geo' | 'geo'>

/** The blurred point, for the owner too: everybody sees the same place and the same distance to it. */
export const shownPlaceOf = ({ display_geo, geo }: Place) => display_geo ?? geo

/** How far away a listing is: in minutes while it is a walk, else in the person's unit. */
export function distanceText(
  from: AnyPoint | null | undefined,
  listing: Place,
  unit: keyof typeof METRES_PER,
): string | null {
  const to = shownPlaceOf(listing)
  if (!from || !to) return null
  const metres = calculateDistanceInMeter(from, to)
  if (formatDistanceToHumanWalkingTime(metres) <= PRODUCT_DETAIL_MAX_WALKING_TIME_TO_SHOW)
    return formatDisplayWalkingTime({ distance: metres })
  const DISTANCE = metres / METRES_PER[unit]
  return translate(`page.product_details.label.distance_away.${unit}`, {
    DISTANCE,
    FORMATTED_DISTANCE: formatNumber({ number: DISTANCE, digits: 1, ceiling: true }),
  })
}
