import { StyleSheet } from 'react-native'
import type { LatLng } from '../../../contract/values'
import type { ScreenProps } from '../../navigation/screenProps'
import { SearchBar } from '../../ui/forms/SearchBar'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { space } from '../../ui/theme'
import { PlaceList } from './PlaceList'
import { usePlaceSearch } from './usePlaceSearch'

declare module '../../navigation/routes' {
  interface RouteParams {
    /** The page closes by itself after `onSelect`. */
    SEARCH_LOCATION_PAGE: { onSelect(place: LatLng & { name: string }): void }
  }
}

const PLACEHOLDER = 'page.searchlocationpage.textinput.placeholder'

/** Finds a place anywhere in the country for the map that opened it. */
export function SearchLocationPage({
  onSelect,
  isInFront,
  navigationAction,
}: ScreenProps<'SEARCH_LOCATION_PAGE'>) {
  const search = usePlaceSearch({
    radius: 600_000,
    isInFront,
    onFound({ lat, lng, name }) {
      onSelect({ lat, lng, name })
      navigationAction.pop()
    },
  })
  return (
    <Page
      mfKeyTitle={PLACEHOLDER}
      left={null}
      center={
        <SearchBar
          {...search.barProps}
          mfKeyPlaceholder={PLACEHOLDER}
          mfKeyTextInputPlaceholder={PLACEHOLDER}
          style={styles.bar}
        />
      }
      right={<NavBarTextButton mfKey="verb.cancel" onPress={() => navigationAction.pop()} />}
    >
      <PlaceList search={search} mfKeyNoResults="page.searchlocationpage.no_results" />
    </Page>
  )
}

const styles = StyleSheet.create({ bar: { flex: 1, marginLeft: space.s } })
