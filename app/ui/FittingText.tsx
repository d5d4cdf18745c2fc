import { type ComponentType, PureComponent } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { MFText, type MFTextProps } from '../i18n/MFText'
import type { MessageKey } from '../i18n/translate'

interface Props extends MFTextProps {
  fontSize: number
  /** A text that does not fit in this size either stands on two lines, or says `mfKeyShort`. */
  smallestFontSize: number
  mfKeyShort?: MessageKey
  /** What shows the text. */
  as?: ComponentType<MFTextProps>
}

interface State {
  /** The width that the text has, and the one that it would need at its full size. */
  room: number
  needed: number
}

/** A line of text, in smaller type when it would not fit. It fills the row in which it stands. */
export class FittingText extends PureComponent<Props, State> {
  override state = { room: 0, needed: 0 }

  private onRoom = (event: LayoutChangeEvent) => this.setState({ room: event.nativeEvent.layout.width })
  private onNeeded = (event: LayoutChangeEvent) => this.setState({ needed: event.nativeEvent.layout.width })

  override render() {
    const {
      fontSize: fullSize,
      smallestFontSize,
      mfKeyShort,
      as: Shown = MFText,
      style,
      ...text
    } = this.props
    const { room, needed } = this.state
    const fitting = room > 0 && needed > room ? Math.floor((fullSize * room) / needed) : fullSize
    const isTooLong = fitting < smallestFontSize
    const short = isTooLong && mfKeyShort ? { mfKey: mfKeyShort } : null
    const fontSize = short ? fullSize : Math.max(smallestFontSize, fitting)
    return (
      <View style={styles.line}>
        <Shown
          {...text}
          {...short}
          numberOfLines={isTooLong && !short ? 2 : 1}
          onLayout={this.onRoom}
          style={[style, styles.fill, { fontSize }]}
        />
        <View aria-hidden style={styles.measuring}>
          <MFText
            {...text}
            numberOfLines={1}
            onLayout={this.onNeeded}
            style={[style, { fontSize: fullSize }]}
          />
        </View>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  line: { flex: 1, flexDirection: 'row', alignItems: 'center', overflow: 'hidden' },
  fill: { flex: 1 },
  measuring: {
    position: 'absolute',
    width: 2000,
    alignItems: 'flex-start',
    opacity: 0,
    pointerEvents: 'none',
  },
})
