import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import noMatchPicture from '../../img/generated/img_no_country.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { SearchBar } from '../../ui/forms/SearchBar'
import { Page } from '../../ui/pages/Page'
import { SectionIndexList } from '../../ui/scrolling/SectionIndexList'
import { EmptyState } from '../../ui/states/EmptyState'
import { Touchable } from '../../ui/Touchable'
import { color, growingWithType, lineBelow, listRow, space, typography } from '../../ui/theme'
import { CountryFlag } from './CountryFlag'
import { type DialledCountry, searchCountries } from './countrySearch'

declare module '../../navigation/routes' {
  interface RouteParams {
    /** The page stays open: the callback has to close it. */
    SelectCountryPage: { countrySelectedCallback(country: DialledCountry): void }
  }
}

const ROW_HEIGHT = 50

export class SelectCountryPage extends Component<ScreenProps<'SelectCountryPage'>> {
  override state = { sections: searchCountries('') }

  private onSearch = (text: string) => this.setState({ sections: searchCountries(text) })

  private renderCountry = (country: DialledCountry) => (
    <Touchable
      hasText
      feedback="highlight"
      style={styles.row}
      onPress={() => this.props.countrySelectedCallback(country)}
    >
      <CountryFlag source={country.flag} />
      <MFText preformatted={`+${country.countryCode}`} style={styles.code} />
      <MFText preformatted={country.name} numberOfLines={2} style={styles.name} />
    </Touchable>
  )

  override render() {
    const { sections } = this.state
    return (
      <Page mfKeyTitle="page.select_country.title">
        <View style={styles.search}>
          <SearchBar
            mfKeyPlaceholder="page.select_country.label.search_for_country"
            mfKeyTextInputPlaceholder="page.select_country.label.search_for_country"
            onChangeText={this.onSearch}
          />
        </View>
        {sections.length > 0 ? (
          <SectionIndexList
            sections={sections}
            showIndex={sections.length > 1}
            rowHeight={growingWithType(ROW_HEIGHT)}
            renderItem={this.renderCountry}
            keyExtractor={({ isoCode }) => isoCode}
          />
        ) : (
          <EmptyState picture={noMatchPicture} mfKeyText="page.select_country.label.no_match" />
        )}
      </Page>
    )
  }
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: space.l, paddingVertical: space.m },
  row: { ...listRow, ...lineBelow, flex: 1 },
  code: { ...typography.body, minWidth: 52, color: color.textMuted, fontWeight: 'bold' },
  name: { ...typography.body, flex: 1, color: color.heading },
})
