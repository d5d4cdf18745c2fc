import type { ComponentType } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { color, space, typography } from '../theme'
import * as popUps from './popUpSamples'
import * as samples from './widgetSamples'

/** A new widget gets a row here, with a sample that shows all its states. */
const SECTIONS: Record<string, ComponentType> = {
  'Type and colour': samples.Foundations,
  Buttons: samples.Buttons,
  'Navigation bars': popUps.NavigationBars,
  'Dialogs, alerts and toasts': popUps.PopUps,
  'Shared pages': popUps.SharedPages,
  'Form rows': samples.FormRows,
  Choices: samples.Choices,
  'Tick rows': popUps.TickRows,
  'Form fields': samples.FormFields,
  'Search bar': samples.SearchBars,
  Pictures: samples.Pictures,
  Pager: samples.Pager,
  'Indexed list': samples.IndexedList,
  Loading: samples.Loading,
  'Empty and failed': samples.EmptyAndFailed,
}

/** Every widget in its states, to look at during development. */
export function WidgetGallery({ areaSections }: { areaSections?: typeof SECTIONS }) {
  return (
    <ScrollView style={styles.page} keyboardShouldPersistTaps="handled">
      {Object.entries({ ...SECTIONS, ...areaSections }).map(([title, Sample]) => (
        <View key={title}>
          <MFText role="heading" preformatted={title} style={styles.title} />
          <View style={styles.section}>
            <Sample />
          </View>
        </View>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: color.ground },
  title: { ...typography.caption, textTransform: 'uppercase', padding: space.l, paddingBottom: space.s },
  section: { gap: space.m, padding: space.l, backgroundColor: color.surface },
})
