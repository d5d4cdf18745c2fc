import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../i18n/MFText'
import handsUp0 from '../img/generated/handsup_0.png'
import handsUp1 from '../img/generated/handsup_1.png'
import handsUp2 from '../img/generated/handsup_2.png'
import handsUp3 from '../img/generated/handsup_3.png'
import handsUp4 from '../img/generated/handsup_4.png'
import handsUp5 from '../img/generated/handsup_5.png'
import { Icon } from '../ui/pictures/Icon'
import { color, space, typography } from '../ui/theme'

const HANDS = [handsUp0, handsUp1, handsUp2, handsUp3, handsUp4, handsUp5]
const TURN_MS = 5000

const shuffledHands = () =>
  HANDS.map((hands) => ({ hands, lot: Math.random() }))
    .sort((a, b) => a.lot - b.lot)
    .map(({ hands }) => hands)

/** The end of the row that asks for a rating: thanks, by hands of every colour in turn. */
export function RateThanks() {
  const [order] = useState(shuffledHands)
  const [turn, setTurn] = useState(0)
  useEffect(() => {
    const timer = setInterval(() => setTurn((last) => last + 1), TURN_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <View style={styles.thanks}>
      <MFText mfKey="page.settings.label.thanks" style={styles.text} />
      <Icon source={order[turn % order.length] ?? handsUp0} />
    </View>
  )
}

const styles = StyleSheet.create({
  thanks: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  text: { ...typography.small, color: color.textMuted },
})
