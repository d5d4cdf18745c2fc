import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { BottomButton } from '../../ui/buttons/BottomButton'
import type { PrimaryButtonProps } from '../../ui/buttons/PrimaryButton'
import { Page } from '../../ui/pages/Page'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { typography } from '../../ui/theme'

/** What both steps have in common: the congratulation above, the way on below. */
export function SoldToFrame({ button, children }: { button: PrimaryButtonProps; children: ReactNode }) {
  return (
    <Page headerStyle={styles.header}>
      <ScreenHeading
        mfKey="page.choose_topic.label.congrats"
        maxFontSizeMultiplier={1.4}
        style={styles.title}
      />
      {children}
      <BottomButton {...button} />
    </Page>
  )
}

const styles = StyleSheet.create({
  header: { boxShadow: 'none' },
  title: { ...typography.display, textAlign: 'center' },
})
