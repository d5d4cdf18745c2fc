/*
 * Lays one of a fixed set of bundled patterns under whatever children it is given; the caller's
 * style sizes the box.
 */
import type { ReactNode } from 'react'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import boost_confetti from '../../img/generated/boost_confetti.png'
import boosted_confetti from '../../img/generated/boosted_confetti.png'
import chat_bg from '../../img/generated/chat_bg.png'
import product_promotion_confetti from '../../img/generated/product_promotion_confetti.png'

/**
 * The keys are also the names that `source.uri` accepts, so a new pattern needs only an import and
 * an entry here.
 */
const PATTERNS = { boost_confetti, boosted_confetti, product_promotion_confetti, chat_bg }

interface Props {
  source: { uri: keyof typeof PATTERNS }
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** A box filled with a repeating pattern, behind its children. */
export function TLNRepeatableImage({ source, style, children }: Props) {
  // The pattern comes first so that the children are painted over it.
  return (
    <View style={style}>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Image source={PATTERNS[source.uri]} resizeMode="repeat" style={styles.pattern} />
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ pattern: { width: '100%', height: '100%' } })
