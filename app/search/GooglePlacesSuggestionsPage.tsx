import { Component, createRef } from 'react'
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native'
import type { LatLng } from '../../contract/values'
import { ignore } from '../../device/core/settling'
import { GooglePlacesModule, type PlacePrediction } from '../../device/places/places'
import { runAfterInteractions } from '../../device/screen/interactions'
import { MFText } from '../i18n/MFText'
import { type MessageKey, translate } from '../i18n/translate'
import noResultsPicture from '../img/generated/img_state_no_results.png'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { SearchBar } from '../ui/forms/SearchBar'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { Touchable } from '../ui/Touchable'
import { color, space, typography } from '../ui/theme'

declare module '../navigation/routes' {
  interface RouteParams {
    GooglePlacesSuggestionsPage: {
      mfKeyTitle: MessageKey
      /** The page closes by itself afterwards. */
      onSelect(place: PlacePrediction & LatLng & { name: string }): void
    }
  }
}

const TYPING_PAUSE_MS = 500
const SEARCH_RADIUS_METRES = 100_000
const PLACEHOLDER = 'page.googleplacessuggestion.textinput.placeholder'

const connector = connectTo(({ app, geolocation }) => ({
  isoTwoLetter: app.countryCodeByGPS,
  center: geolocation.lastKnownGeolocation,
}))

type Props = ConnectedProps<typeof connector> & ScreenProps<'GooglePlacesSuggestionsPage'>

interface State {
  placeSuggestions: PlacePrediction[]
  /** Of the latest text; null while there is none, or its answer is awaited. */
  outcome: 'answered' | 'failed' | null
  selectedPlaceID: string | null
}

class PlaceSuggestions extends Component<Props, State> {
  override state: State = { placeSuggestions: [], outcome: null, selectedPlaceID: null }
  private readonly searchBar = createRef<SearchBar>()
  private textBeingQueriedFor = ''
  private pause?: ReturnType<typeof setTimeout>

  override componentDidMount() {
    runAfterInteractions(() => this.searchBar.current?.focus())
  }

  override componentWillUnmount() {
    clearTimeout(this.pause)
  }

  private onChangeText = (text: string) => {
    clearTimeout(this.pause)
    this.pause = setTimeout(() => this.suggest(text), TYPING_PAUSE_MS)
  }

  private async suggest(query: string) {
    const { isoTwoLetter, center } = this.props
    this.textBeingQueriedFor = query
    if (!query) return this.setState({ placeSuggestions: [], outcome: null })
    this.setState({ outcome: null })
    const found = await GooglePlacesModule.getPlacePredictions({
      query,
      radius: SEARCH_RADIUS_METRES,
      isoTwoLetter,
      center,
    }).catch(ignore)
    if (query === this.textBeingQueriedFor)
      this.setState({ placeSuggestions: found ?? [], outcome: found ? 'answered' : 'failed' })
  }

  private async choose(suggestion: PlacePrediction) {
    if (this.state.selectedPlaceID) return
    this.setState({ selectedPlaceID: suggestion.placeID })
    const details = await GooglePlacesModule.getPlaceByPlaceID(suggestion.placeID).catch(ignore)
    if (!details || !this.props.isScreenActive) return this.setState({ selectedPlaceID: null })
    this.props.onSelect({ ...suggestion, ...details })
    this.props.navigationAction.pop()
  }

  private renderRow = ({ item }: { item: PlacePrediction }) => (
    <Touchable hasText feedback="highlight" style={styles.row} onPress={() => this.choose(item)}>
      <View style={styles.fill}>
        <MFText preformatted={item.primaryText} numberOfLines={1} style={typography.body} />
        <MFText preformatted={item.fullText} numberOfLines={1} style={styles.fullText} />
      </View>
      {item.placeID === this.state.selectedPlaceID && (
        <ActivityIndicator aria-label={translate('interface.loading')} color={color.brand} />
      )}
    </Touchable>
  )

  private renderNothing() {
    const { outcome } = this.state
    if (outcome === 'failed') return <FailedState onRetry={() => this.suggest(this.textBeingQueriedFor)} />
    return (
      outcome && (
        <EmptyState picture={noResultsPicture} mfKeyText="page.googleplacessuggestion.label.no_results" />
      )
    )
  }

  override render() {
    const { placeSuggestions, selectedPlaceID } = this.state
    return (
      <Page mfKeyTitle={this.props.mfKeyTitle}>
        <View style={styles.strip}>
          <SearchBar
            ref={this.searchBar}
            mfKeyPlaceholder={PLACEHOLDER}
            mfKeyTextInputPlaceholder={PLACEHOLDER}
            editable={!selectedPlaceID}
            onChangeText={this.onChangeText}
          />
        </View>
        <FlatList
          data={placeSuggestions}
          extraData={selectedPlaceID}
          keyExtractor={({ placeID }) => placeID}
          keyboardShouldPersistTaps="handled"
          renderItem={this.renderRow}
          ListEmptyComponent={this.renderNothing()}
        />
      </Page>
    )
  }
}

/** Finds a place by its name, and hands it to the opener with its coordinates. */
export const GooglePlacesSuggestionsPage = connector(PlaceSuggestions)

const styles = StyleSheet.create({
  fill: { flex: 1 },
  strip: { padding: space.s, backgroundColor: color.ground },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderBottomWidth: 1,
    borderColor: color.hairline,
    outlineOffset: -2,
  },
  fullText: { ...typography.small, color: color.textMuted },
})
