import { use, useEffect, useId, useRef, useState } from 'react'
import { Animated, Easing, Platform, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { useTapShield } from '../input/useTapShield'
import { fontFamily } from '../screen/fonts'
import { Backdrop } from './Backdrop'
import { type Dialog, type DialogButton, dismissDialog, pressButton } from './overlayState'
import { trapFocus } from './system/focusTrap'

/** Two buttons stand side by side as long as neither text is longer than this. */
const SHORT_TEXT = 12

/** An alert is a card in the middle; a list or a sheet rises from the bottom. */
export function DialogView({ dialog, isCovered }: { dialog: Dialog; isCovered: boolean }) {
  const { kind, title, message, buttons } = dialog
  useTapShield(true)
  const card = useRef<View>(null)
  const id = useId()
  const bottomInset = use(SafeAreaInsetsContext)?.bottom ?? 0
  const [entrance] = useState(() => new Animated.Value(0))

  useEffect(() => {
    const easing = Easing.out(Easing.cubic)
    Animated.timing(entrance, {
      toValue: 1,
      duration: 200,
      easing,
      useNativeDriver: Platform.OS !== 'web',
    }).start()
    return card.current ? trapFocus(card.current, () => dismissDialog(dialog)) : undefined
  }, [dialog, entrance])

  const isAlert = kind === 'alert'
  const from = (start: number, end: number) =>
    entrance.interpolate({ inputRange: [0, 1], outputRange: [start, end] })
  const transform = isAlert ? [{ scale: from(0.94, 1) }] : [{ translateY: from(96, 0) }]
  const isRow = isAlert && buttons.length === 2 && buttons.every(({ text }) => text.length <= SHORT_TEXT)

  return (
    <Animated.View
      aria-hidden={isCovered}
      style={[styles.fill, isAlert ? styles.middle : styles.bottom, { opacity: entrance }]}
    >
      <Backdrop style={styles.scrim} onPress={() => dismissDialog(dialog)} />
      <Animated.View
        ref={card}
        role={isAlert ? 'alertdialog' : 'dialog'}
        aria-modal
        aria-label={title || message || buttons[0]?.text}
        aria-describedby={title && message ? id : undefined}
        tabIndex={-1}
        style={[
          styles.card,
          isAlert ? styles.alert : [styles.sheet, { paddingBottom: 8 + bottomInset }],
          { transform },
        ]}
      >
        <ScrollView
          keyboardShouldPersistTaps="handled"
          style={styles.content}
          contentContainerStyle={isAlert && styles.alertTexts}
        >
          {title ? (
            <Text role="heading" style={[styles.text, isAlert ? styles.title : styles.sheetTitle]}>
              {title}
            </Text>
          ) : null}
          {message ? (
            <Text id={id} style={[styles.text, title ? styles.message : styles.loneMessage]}>
              {message}
            </Text>
          ) : null}
          {!isAlert && renderButtons(dialog, buttons, false)}
        </ScrollView>
        {isAlert && (
          <View style={[styles.buttons, isRow && styles.row]}>
            {renderButtons(dialog, isRow ? buttons : inOrderOfWeight(buttons), isRow)}
          </View>
        )}
      </Animated.View>
    </Animated.View>
  )
}

const WEIGHTS = { main: 0, destructive: 1, plain: 2, cancel: 3 }

const inOrderOfWeight = (buttons: DialogButton[]) =>
  [...buttons].sort((a, b) => WEIGHTS[a.role] - WEIGHTS[b.role])

function renderButtons(dialog: Dialog, buttons: DialogButton[], isRow: boolean) {
  const isAlert = dialog.kind === 'alert'
  return buttons.map((button) => (
    <Pressable
      key={dialog.buttons.indexOf(button)}
      role={button.isChosen === undefined ? 'button' : 'radio'}
      aria-checked={button.isChosen}
      onPress={() => pressButton(dialog, button)}
      style={({ pressed, hovered }: { pressed: boolean; hovered?: boolean }) => [
        isAlert ? styles.button : [styles.option, button.role === 'cancel' && styles.cancelOption],
        isRow && styles.half,
        (pressed || hovered) && styles.touched,
        isAlert && button.role === 'main' && (pressed || hovered ? styles.mainTouched : styles.main),
      ]}
    >
      <Text style={[styles.text, isAlert ? styles.buttonText : styles.optionText, textColors[button.role]]}>
        {button.text}
      </Text>
      {button.isChosen && <View style={styles.tick} />}
    </Pressable>
  ))
}

const textColors = StyleSheet.create({
  main: { color: '#FFFFFF' },
  plain: { color: '#222222' },
  cancel: { color: '#4A4A4A' },
  destructive: { color: '#C62828' },
})

const styles = StyleSheet.create({
  fill: { position: 'absolute', inset: 0 },
  middle: { alignItems: 'center', justifyContent: 'center', padding: 24 },
  bottom: { justifyContent: 'flex-end', paddingTop: 64 },
  scrim: { backgroundColor: 'rgba(0, 0, 0, 0.5)' },
  card: {
    flexShrink: 1,
    backgroundColor: '#FFFFFF',
    boxShadow: '0 8px 32px rgba(0, 0, 0, 0.2)',
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  alert: { width: '100%', maxWidth: 328, borderRadius: 10 },
  sheet: { paddingTop: 8, borderTopLeftRadius: 17, borderTopRightRadius: 17 },
  content: { flexGrow: 0 },
  alertTexts: { gap: 8, paddingHorizontal: 24, paddingTop: 24 },
  text: { fontFamily, color: '#222222' },
  title: { fontSize: 17, lineHeight: 24, fontWeight: 'bold', textAlign: 'center' },
  message: { fontSize: 14, lineHeight: 20, color: '#4A4A4A', textAlign: 'center' },
  loneMessage: { fontSize: 17, lineHeight: 24, textAlign: 'center' },
  sheetTitle: { paddingHorizontal: 24, paddingVertical: 12, fontSize: 14, lineHeight: 20, color: '#6C6C70' },
  buttons: { gap: 8, padding: 16, paddingTop: 24 },
  row: { flexDirection: 'row' },
  half: { flex: 1 },
  button: {
    minHeight: 44,
    justifyContent: 'center',
    padding: 8,
    borderRadius: 5,
    backgroundColor: '#F1F2F3',
    outlineOffset: 2,
  },
  buttonText: { fontSize: 17, lineHeight: 24, fontWeight: 'bold', textAlign: 'center' },
  main: { backgroundColor: '#FF6765' },
  mainTouched: { backgroundColor: '#EE5654' },
  touched: { backgroundColor: '#E8E8EA' },
  option: {
    minHeight: 52,
    justifyContent: 'center',
    paddingHorizontal: 24,
    paddingVertical: 12,
    outlineOffset: -2,
  },
  cancelOption: { marginTop: 8, borderTopWidth: 1, borderTopColor: '#E8E8EA' },
  tick: {
    position: 'absolute',
    right: 28,
    top: 15,
    width: 8,
    height: 16,
    borderRightWidth: 2,
    borderBottomWidth: 2,
    borderColor: '#222222',
    transform: [{ rotate: '45deg' }],
  },
  optionText: { fontSize: 17, lineHeight: 24 },
})
