import { MFText, type MFTextProps } from '../../i18n/MFText'
import { timeHelper } from '../../i18n/timeHelper'
import type { MessageRef } from '../../i18n/translate'

const FOUR_WEEKS_IN_SECONDS = 2_419_200

function activeTimeOf(seconds: number): MessageRef {
  if (seconds < 0) return { mfKey: 'view.active_time.label.active_less_than_one_min' }
  if (seconds < 60) return { mfKey: 'view.active_time.label.now' }
  if (seconds > FOUR_WEEKS_IN_SECONDS) return { mfKey: 'view.active_time.label.last_seen_a_while_ago' }
  const TIME = timeHelper.getHumanReadableTimeAgo(Date.now() - seconds * 1000)
  return { mfKey: 'view.active_time.label.active', mfArgs: { TIME } }
}

/** How long ago somebody was last active. A negative number says that they have just left. */
export function ActiveTimeText({ seconds, ...textProps }: MFTextProps & { seconds?: number | null }) {
  return typeof seconds === 'number' ? <MFText {...textProps} {...activeTimeOf(seconds)} /> : null
}
