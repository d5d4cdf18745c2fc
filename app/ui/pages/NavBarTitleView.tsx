import { PureComponent } from 'react'
import { type ImageSourcePropType, type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import { Icon } from '../pictures/Icon'
import { color } from '../theme'
import { ScreenHeading } from './ScreenHeading'

const SMALLEST_FONT_SIZE = 11

export interface TitleProps {
  mfKeyTitle?: MessageKey
  mfArgsTitle?: MessageArgs
  preformattedTitle?: string
  titleColor?: string
  titleFontSize?: number
  iconSource?: ImageSourcePropType
}

interface State {
  /** The width that the title has, and the one that it would need at its full size. */
  room: number
  needed: number
}

/** A title in smaller type when it would not fit, and on two lines when even that is too long. */
export class NavBarTitleView extends PureComponent<TitleProps, State> {
  override state = { room: 0, needed: 0 }

  private onRoom = (event: LayoutChangeEvent) => this.setState({ room: event.nativeEvent.layout.width })
  private onNeeded = (event: LayoutChangeEvent) => this.setState({ needed: event.nativeEvent.layout.width })

  override render() {
    const {
      mfKeyTitle,
      mfArgsTitle,
      preformattedTitle,
      titleColor = color.heading,
      titleFontSize = 17,
      iconSource,
    } = this.props
    const { room, needed } = this.state
    const text = { mfKey: mfKeyTitle, mfArgs: mfArgsTitle, preformatted: preformattedTitle }
    const fitting = room > 0 && needed > room ? Math.floor((titleFontSize * room) / needed) : titleFontSize
    const fontSize = Math.max(SMALLEST_FONT_SIZE, fitting)
    const textAlign = deviceInfo.isIOS ? 'center' : 'left'
    return (
      <View style={styles.row}>
        {iconSource && <Icon source={iconSource} />}
        <ScreenHeading
          {...text}
          numberOfLines={fitting < SMALLEST_FONT_SIZE ? 2 : 1}
          onLayout={this.onRoom}
          style={[styles.title, styles.fill, { fontSize, textAlign, color: titleColor }]}
        />
        <View aria-hidden style={styles.measuring}>
          <MFText
            {...text}
            numberOfLines={1}
            onLayout={this.onNeeded}
            style={[styles.title, { fontSize: titleFontSize }]}
          />
        </View>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, overflow: 'hidden' },
  title: { fontWeight: 'bold' },
  fill: { flex: 1 },
  measuring: {
    position: 'absolute',
    width: 2000,
    alignItems: 'flex-start',
    opacity: 0,
    pointerEvents: 'none',
  },
})
