import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { MFText } from '../i18n/MFText'
import { composeKey } from '../i18n/translate'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getCategories } from '../store/entities/entitySelectors'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Button } from '../ui/buttons/Button'
import { Chip } from '../ui/buttons/Chip'
import { NavBarTextButton } from '../ui/pages/NavBarButton'
import { Page } from '../ui/pages/Page'
import { space, typography } from '../ui/theme'

type Category = RecordOf<'category'>

interface Filters {
  /** In the order in which they were chosen. */
  selectedCategoryKeys: readonly string[]
}

declare module '../navigation/routes' {
  interface RouteParams {
    SearchProductFilterPage: {
      filterType: 'category'
      selectedCategories: readonly Category[]
      onApply(filters: Filters): void
    }
  }
}

const connector = connectTo((state) => ({ categories: getCategories(state) }), { trackEventAction })

class FilterPage extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'SearchProductFilterPage'>,
  Filters
> {
  override state: Filters = { selectedCategoryKeys: this.props.selectedCategories.map(({ key }) => key) }

  private onToggle({ key, name }: Category) {
    const keys = this.state.selectedCategoryKeys
    if (keys.includes(key))
      return this.setState({ selectedCategoryKeys: keys.filter((other) => other !== key) })
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_PRESS_A_CATEGORY_IN_CATEGORY_TAB, {
      category: name,
    })
    this.setState({ selectedCategoryKeys: [...keys, key] })
  }

  private onClear = () => this.setState({ selectedCategoryKeys: [] })

  private onDone = () => {
    this.props.navigationAction.pop()
    this.props.onApply(this.state)
  }

  override render() {
    return (
      <Page
        mfKeyTitle="page.search_item_filter.title"
        right={<NavBarTextButton mfKey="page.search_item_filter.label.clear_all" onPress={this.onClear} />}
      >
        <ScrollView contentContainerStyle={styles.content}>
          <MFText role="heading" mfKey="page.search_item_filter.label.category" style={styles.heading} />
          <View style={styles.chips}>
            {this.props.categories.map((category) => (
              <Chip
                key={category.id}
                role="checkbox"
                mfKey={composeKey(`category.${category.key}`)}
                fallback={category.name}
                selected={this.state.selectedCategoryKeys.includes(category.key)}
                onPress={() => this.onToggle(category)}
              />
            ))}
          </View>
        </ScrollView>
        <Button mfKey="verb.done" style={styles.done} onPress={this.onDone} />
      </Page>
    )
  }
}

/** Chooses categories and hands them to the screen that opened it. Nothing is applied until Done. */
export const SearchProductFilterPage = connector(FilterPage)

const styles = StyleSheet.create({
  content: { padding: space.m, gap: space.s },
  heading: { ...typography.body, fontWeight: 'bold', padding: space.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap' },
  done: { margin: space.l },
})
