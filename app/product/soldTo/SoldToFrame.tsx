import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafeArea } from '../../../device/screen/screen'
import { Button } from '../../ui/buttons/Button'
import type { PrimaryButtonProps } from '../../ui/buttons/PrimaryButton'
import { Page } from '../../ui/pages/Page'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { color, space, typography } from '../../ui/theme'

/** What both steps have in common: the congratulation above, the way on below. */
export function SoldToFrame({ button, children }: { button: PrimaryButtonProps; children: ReactNode }) {
  return (
    <Page headerStyle={styles.header}>
      <ScreenHeading mfKey="page.choose_topic.label.congrats" style={styles.title} />
      {children}
      <SafeArea mode="bottomOnly">
        <View style={styles.bar}>
          <Button {...button} />
        </View>
      </SafeArea>
    </Page>
  )
}

const styles = StyleSheet.create({
  header: { boxShadow: 'none' },
  title: { ...typography.display, textAlign: 'center' },
  bar: { padding: space.m, borderTopWidth: 1, borderColor: color.hairline },
})
