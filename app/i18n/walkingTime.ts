import type { AnyPoint } from '../../contract/values'
import { calculateDistanceInMeter } from './distance'
import { formatWithDecimalAndSections } from './numbers'
import { type MessageArgs, type MessageKey, translate } from './translate'

const METRES_PER_HOUR = 5000

/** Metres to minutes on foot; every started minute counts. */
export const formatDistanceToHumanWalkingTime = (metres: number): number =>
  metres <= 0 ? 0 : Math.ceil((60 * metres) / METRES_PER_HOUR)

/** Minutes on foot to metres, with two decimals at most. */
export const walkingTimeToDistance = (minutes: number): number =>
  Math.round((minutes / 60) * METRES_PER_HOUR * 100) / 100

interface Walk {
  /** In metres; wins over the two points. */
  distance?: number | null
  from?: AnyPoint | null
  to?: AnyPoint | null
  mfKey?: MessageKey
  mfArgs?: MessageArgs
}

/** "5 mins walk from you"; null when the distance is unknown. */
export function formatDisplayWalkingTime({
  distance,
  from,
  to,
  mfKey = 'page.item_feed.label.min_walk_from_you',
  mfArgs,
}: Walk): string | null {
  const minutes = formatDistanceToHumanWalkingTime(distance ?? calculateDistanceInMeter(from, to))
  if (Number.isNaN(minutes)) return null
  return translate(mfKey, {
    ...mfArgs,
    MINUTES_OF_WALK: minutes,
    FORMATTED_MINUTES_OF_WALK: formatWithDecimalAndSections(minutes, 0, 3),
  })
}
