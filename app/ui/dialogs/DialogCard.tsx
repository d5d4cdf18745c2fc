import type { ReactNode } from 'react'
import {
  Animated,
  type ImageSourcePropType,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { mayMove } from '../../../device/screen/motion'
import { SafeArea } from '../../../device/screen/screen'
import { MFText } from '../../i18n/MFText'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import iconBack from '../../img/generated/ic_nps_back.png'
import iconClose from '../../img/generated/ic_nps_close.png'
import { NATIVE_DRIVER } from '../animation'
import { IconButton } from '../buttons/IconButton'
import { BackButtonBlock } from '../pages/BackButtonBlock'
import { Icon } from '../pictures/Icon'
import { color, radius, space, TOUCH_TARGET, typography } from '../theme'
import { DIALOG_TITLE_ID, type DialogOptions, TolvaneDialog } from './TolvaneDialog'

export interface DialogCardProps {
  /** A card floats in the middle; a sheet stands on the bottom edge and is shown by `showSheet`. */
  kind?: 'card' | 'sheet'
  picture?: ImageSourcePropType
  mfKeyTitle?: MessageKey
  mfKeyText?: MessageKey
  /** For title and text alike. */
  mfArgs?: MessageArgs
  /** Draws the cross. Usually `TolvaneDialog.cancel`. */
  onClose?(): void
  /** Draws an arrow in place of the cross. The phone's back button does the same. */
  onBack?(): void
  style?: StyleProp<ViewStyle>
  contentStyle?: StyleProp<ViewStyle>
  cornerStyle?: StyleProp<ViewStyle>
  /** The buttons: they stay in sight below what scrolls, also beside the keyboard. */
  footer?: ReactNode
  children?: ReactNode
}

/** The white ground of every dialog: picture, title and text, then its controls. It scrolls when it must. */
export function DialogCard(props: DialogCardProps) {
  const { kind = 'card', picture, mfKeyTitle, mfKeyText, mfArgs, onClose, onBack, children } = props
  const onCorner = onBack ?? onClose
  const Ground = kind === 'sheet' ? BottomEdge : BetweenEdges
  return (
    <Ground style={[styles.ground, styles[kind], props.style]}>
      <ScrollView
        style={styles.scroller}
        contentContainerStyle={[
          styles.content,
          Boolean(props.footer) && styles.aboveFooter,
          props.contentStyle,
        ]}
        keyboardShouldPersistTaps="handled"
      >
        {picture && <Icon source={picture} style={styles.picture} />}
        {mfKeyTitle && (
          <MFText
            id={DIALOG_TITLE_ID}
            role="heading"
            mfKey={mfKeyTitle}
            mfArgs={mfArgs}
            style={[styles.title, !picture && onCorner && styles.betweenCorners]}
          />
        )}
        {mfKeyText && <MFText mfKey={mfKeyText} mfArgs={mfArgs} style={styles.text} />}
        {children}
      </ScrollView>
      {props.footer && <View style={styles.footer}>{props.footer}</View>}
      {onBack && <BackButtonBlock onPress={onBack} />}
      {onCorner && (
        <IconButton
          source={onBack ? iconBack : iconClose}
          mfKeyLabel={onBack ? 'interface.back' : 'verb.close'}
          style={[styles.corner, props.cornerStyle]}
          onPress={() => onCorner()}
        />
      )}
    </Ground>
  )
}

interface GroundProps {
  style: StyleProp<ViewStyle>
  children: ReactNode
}

const BottomEdge = (props: GroundProps) => <SafeArea mode="bottomOnly" {...props} />

const BetweenEdges = (props: GroundProps) => (
  <SafeArea style={styles.betweenEdges}>
    <View {...props} />
  </SafeArea>
)

/** Buttons side by side while their texts fit. The main one comes last. */
export function DialogButtonRow({ children }: { children: [ReactNode, ReactNode] }) {
  return (
    <View style={styles.row}>
      <View style={styles.half}>{children[0]}</View>
      <View style={styles.half}>{children[1]}</View>
    </View>
  )
}

const SLIDE_DISTANCE = 500

/** Shows a dialog that slides in from the bottom edge. Returns like `TolvaneDialog.show`. */
export function showSheet({ renderDialog, ...options }: DialogOptions): boolean {
  // The sheet only fades for somebody who has asked for less motion.
  const distance = mayMove() ? SLIDE_DISTANCE : 1
  const slide = new Animated.Value(distance)
  const opacity = slide.interpolate({
    inputRange: [0, distance * 0.8, distance],
    outputRange: [1, 1, 0],
  })
  const useNativeDriver = NATIVE_DRIVER
  return TolvaneDialog.show({
    containerStyle: styles.bottom,
    createShowAnimation: () =>
      Animated.spring(slide, { toValue: 0, tension: 20, overshootClamping: true, useNativeDriver }),
    createDismissAnimation: () =>
      Animated.timing(slide, { toValue: distance, duration: 150, useNativeDriver }),
    renderDialog: () => (
      <Animated.View style={[styles.slider, { opacity, transform: [{ translateY: slide }] }]}>
        {renderDialog()}
      </Animated.View>
    ),
    ...options,
  })
}

const styles = StyleSheet.create({
  ground: { flexShrink: 1, backgroundColor: color.surface, boxShadow: '0 8px 32px rgba(0, 0, 0, 0.2)' },
  card: {
    alignSelf: 'center',
    width: '88%',
    maxWidth: 360,
    marginVertical: space.m,
    borderRadius: radius.card,
  },
  betweenEdges: { flexShrink: 1, pointerEvents: 'box-none' },
  sheet: { borderTopLeftRadius: radius.chip, borderTopRightRadius: radius.chip },
  scroller: { flexGrow: 0 },
  content: { gap: space.m, padding: space.l, paddingTop: space.xl },
  aboveFooter: { paddingBottom: space.xs },
  footer: { padding: space.l, paddingTop: space.s },
  picture: { alignSelf: 'center' },
  title: { ...typography.title, textAlign: 'center' },
  betweenCorners: { marginTop: -space.s, marginHorizontal: TOUCH_TARGET - space.s },
  text: { ...typography.body, color: color.textMuted, textAlign: 'center', marginBottom: space.xs },
  // What scrolls passes below it.
  corner: {
    position: 'absolute',
    top: 7,
    left: 0,
    borderRadius: TOUCH_TARGET / 2,
    backgroundColor: color.surface,
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  half: { flexGrow: 1, flexShrink: 1, minWidth: '45%' },
  bottom: { justifyContent: 'flex-end', paddingTop: 64 },
  slider: { flexShrink: 1 },
})
