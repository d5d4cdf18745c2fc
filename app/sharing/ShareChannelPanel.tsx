import { useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../i18n/MFText'
import { type ConnectedProps, connectTo } from '../store/connect'
import { FittingText } from '../ui/FittingText'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, ROOMY_WIDTH, radius, shadow, space } from '../ui/theme'
import { offeredChannels, type ShareButtonLook, type ShareChannel } from './shareChannels'

export interface ShareButton extends ShareButtonLook {
  callback(): void
}

export interface ShareChannelPanelProps {
  mode?: 'row' | 'circle'
  onShare?(channel: ShareChannel): void
  excludeShareChannels?: readonly ShareChannel[]
  /** Shown before the channels. */
  customButtons?: readonly ShareButton[]
  hideTopSeparator?: boolean
  style?: StyleProp<ViewStyle>
}

const ROW_ICON = 30
const CIRCLE = 65
const LEAST_GAP = 23

/** Spreads four circles evenly over the width, or three where four would crowd. */
export function circleGap(width: number): number {
  const gapOf = (circles: number) => (width - circles * CIRCLE) / (circles + 1)
  return gapOf(4) < LEAST_GAP ? gapOf(3) : gapOf(4)
}

interface ButtonProps {
  button: ShareButton
  /** That of the panel. */
  width: number
}

function RowButton({ button, width }: ButtonProps) {
  const { backgroundColor, callback, mfKeyRow, rowIcon } = button
  return (
    <Touchable hasText testID={mfKeyRow} style={[styles.row, { backgroundColor }]} onPress={() => callback()}>
      <Icon source={rowIcon} size={ROW_ICON} />
      <FittingText
        mfKey={mfKeyRow}
        fontSize={width < ROOMY_WIDTH ? 15 : 18}
        smallestFontSize={12}
        style={styles.rowLabel}
      />
    </Touchable>
  )
}

function CircleButton({ button, width }: ButtonProps) {
  const { backgroundColor, callback, circleIcon, mfKeyCircle } = button
  return (
    <Touchable
      hasText
      testID={mfKeyCircle}
      style={[styles.circleButton, { marginLeft: circleGap(width) }]}
      onPress={() => callback()}
    >
      <View style={[styles.circle, { backgroundColor }]}>
        <Icon source={circleIcon} />
      </View>
      <MFText mfKey={mfKeyCircle} maxFontSizeMultiplier={1.4} style={styles.circleLabel} />
    </Touchable>
  )
}

const connector = connectTo((state) => ({
  installedApps: state.app.installedApps,
  windowWidth: state.device.width,
}))

function Panel(props: ShareChannelPanelProps & ConnectedProps<typeof connector>) {
  const { mode = 'row', excludeShareChannels = [], customButtons = [], onShare } = props
  // In a card it has less room than the window.
  const [width, setWidth] = useState(props.windowWidth)
  const channelButtons = offeredChannels(props.installedApps, excludeShareChannels).map((channel) => ({
    ...channel,
    callback: () => onShare?.(channel.key),
  }))
  const Button = mode === 'row' ? RowButton : CircleButton
  return (
    <View
      style={[styles.panel, mode === 'circle' && styles.grid, props.style]}
      onLayout={({ nativeEvent: { layout } }) => layout.width > 0 && setWidth(layout.width)}
    >
      {!props.hideTopSeparator && <View style={styles.separator} />}
      {[...customButtons, ...channelButtons].map((button, place) => (
        <Button key={place} button={button} width={width} />
      ))}
    </View>
  )
}

/** The channels that this device can share through. It only tells which one was picked. */
export const ShareChannelPanel = connector(Panel)

const styles = StyleSheet.create({
  panel: { backgroundColor: color.surface },
  grid: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start' },
  separator: { width: '100%', height: 7, borderTopWidth: 1, borderTopColor: color.hairline },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    marginVertical: 3,
    marginHorizontal: space.l,
    paddingLeft: space.l,
    // As wide as the icon's side, so that the text stands in the middle.
    paddingRight: space.l + ROW_ICON,
    borderRadius: radius.control,
  },
  // Some of the channels' colours are light.
  rowLabel: {
    color: color.onBrand,
    textAlign: 'center',
    textShadowColor: 'rgba(0, 0, 0, 0.5)',
    textShadowOffset: { width: 0, height: 0.5 },
    textShadowRadius: 2,
  },
  circleButton: { width: CIRCLE, marginBottom: 30 },
  circle: {
    ...shadow,
    width: CIRCLE,
    height: CIRCLE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: CIRCLE / 2,
  },
  circleLabel: {
    marginTop: space.s,
    // A name in enlarged type is wider than the circle.
    marginHorizontal: -space.s,
    fontSize: 11,
    color: color.textMuted,
    textAlign: 'center',
  },
})
