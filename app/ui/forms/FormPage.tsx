import { type ComponentProps, type ReactNode, useEffect, useRef } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Keyboard } from '../../../device/screen/keyboard'
import { Page } from '../pages/Page'
import { LoadingOverlay } from '../states/LoadingOverlay'
import { space } from '../theme'
import { UnsavedEntries } from './UnsavedEntries'

/** The page needs a moment to take its new height once the keyboard is up. */
const KEYBOARD_SETTLE_MS = 100

interface Props extends ComponentProps<typeof Page> {
  /** Stays under the navigation bar while the form scrolls. */
  top?: ReactNode
  /** Stays at the bottom edge, or above the keyboard. Usually the main `Button`. */
  footer?: ReactNode
  /** For a form whose one field stands near its end. */
  scrollsToEndForKeyboard?: boolean
  /** Covers the whole page with a spinner. */
  isBlocked?: boolean
  /** Whether something was entered. A link or notification that is tapped meanwhile opens only after the form. */
  isChanged?: boolean
}

/** A page whose content scrolls in the room that the keyboard leaves. */
export function FormPage({
  top,
  footer,
  scrollsToEndForKeyboard,
  isBlocked,
  isChanged,
  children,
  ...page
}: Props) {
  const scrollView = useRef<ScrollView>(null)
  useEffect(() => {
    if (!scrollsToEndForKeyboard) return
    const scrollToEnd = () => scrollView.current?.scrollToEnd()
    return Keyboard.addListener('keyboardDidShow', () => setTimeout(scrollToEnd, KEYBOARD_SETTLE_MS)).remove
  }, [scrollsToEndForKeyboard])

  return (
    <View style={styles.fill}>
      <Page {...page}>
        {top}
        <ScrollView
          ref={scrollView}
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
        >
          {children}
        </ScrollView>
        {footer && <View style={styles.footer}>{footer}</View>}
      </Page>
      {isBlocked && <LoadingOverlay />}
      {isChanged && <UnsavedEntries />}
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { gap: space.l, padding: space.xl },
  footer: { paddingHorizontal: space.xl, paddingTop: space.s, paddingBottom: space.l },
})
