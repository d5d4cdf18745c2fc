import { useEffect, useState } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { serverNow } from '../data/road/serverClock'
import { MFText } from '../i18n/MFText'
import { timeHelper } from '../i18n/timeHelper'
import { translate } from '../i18n/translate'

const UNITS = [
  ['days', 'unit.DAY'],
  ['hours', 'unit.HOUR'],
  ['minutes', 'unit.MINUTE'],
  ['seconds', 'unit.SECOND'],
] as const

/** "1 DAY 3 MINUTES": the two largest parts that are not zero. Empty when the time is over. */
export function timeLeftText(until: Date): string {
  const left = timeHelper.getDetailedTimeLeft(until, serverNow())
  return UNITS.filter(([part]) => left[part] > 0)
    .slice(0, 2)
    .map(([part, mfKey]) => `${left[part]} ${translate(mfKey, { T: left[part] })}`)
    .join(' ')
}

interface Props {
  until: Date
  /** Not inside a button, whose name would then leave the time out. */
  role?: 'timer'
  style?: StyleProp<TextStyle>
  onEnd?(): void
}

/** Holds its own text, so that a tick redraws nothing else, and not even that unless it reads differently. */
export function Countdown({ until, role, style, onEnd }: Props) {
  const [text, setText] = useState(() => timeLeftText(until))
  useEffect(() => {
    const tick = () => {
      setText(timeLeftText(until))
      if (until.getTime() > serverNow()) return
      clearInterval(timer)
      onEnd?.()
    }
    const timer = setInterval(tick, 1000)
    tick()
    return () => clearInterval(timer)
  }, [until, onEnd])
  return text ? <MFText role={role} preformatted={text} style={style} /> : null
}
