import { StyleSheet, View } from 'react-native'
import type { MessageKey } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { SearchBar } from '../../ui/forms/SearchBar'
import { Page } from '../../ui/pages/Page'
import { color, space } from '../../ui/theme'
import { PlaceList } from './PlaceList'
import { type FoundPlace, usePlaceSearch } from './usePlaceSearch'

declare module '../../navigation/routes' {
  interface RouteParams {
    GooglePlacesSuggestionsPage: {
      mfKeyTitle: MessageKey
      /** The page closes by itself afterwards. */
      onSelect(place: FoundPlace): void
    }
  }
}

const PLACEHOLDER = 'page.googleplacessuggestion.textinput.placeholder'

/** Finds the place of a listing by its name, and hands it to the opener with its coordinates. */
export function GooglePlacesSuggestionsPage(props: ScreenProps<'GooglePlacesSuggestionsPage'>) {
  const search = usePlaceSearch({
    radius: 100_000,
    isInFront: props.isInFront,
    onFound(place) {
      props.onSelect(place)
      props.navigationAction.pop()
    },
  })
  return (
    <Page mfKeyTitle={props.mfKeyTitle}>
      <View style={styles.strip}>
        <SearchBar
          {...search.barProps}
          mfKeyPlaceholder={PLACEHOLDER}
          mfKeyTextInputPlaceholder={PLACEHOLDER}
        />
      </View>
      <PlaceList search={search} mfKeyNoResults="page.googleplacessuggestion.label.no_results" />
    </Page>
  )
}

const styles = StyleSheet.create({ strip: { padding: space.s, backgroundColor: color.ground } })
