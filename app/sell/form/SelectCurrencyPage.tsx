import { useMemo } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import { CountryFlag } from '../../account/phone/CountryFlag'
import { getCurrencyMap } from '../../i18n/currencyMap'
import { MFText } from '../../i18n/MFText'
import { composeKey, translate } from '../../i18n/translate'
import tick from '../../img/generated/ic_gifted_form_tick.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { FixedSizeText } from '../../ui/FixedSizeText'
import { Page } from '../../ui/pages/Page'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, lineBelow, listRow, typography } from '../../ui/theme'

declare module '../../navigation/routes' {
  interface RouteParams {
    SelectCurrencyPage: { selectedCurrency?: string | null; onSelectCurrency?(code: string): void }
  }
}

const PINNED_CURRENCY_CODES = ['GBP', 'USD', 'HKD', 'CNY', 'EUR']

const allCodes = () => [...new Set([...PINNED_CURRENCY_CODES, ...Object.keys(getCurrencyMap()).sort()])]

const connector = connectTo(({ app }) => ({ currencyCode: app.currencyCode }))

function SelectCurrency(props: ConnectedProps<typeof connector> & ScreenProps<'SelectCurrencyPage'>) {
  const selected = props.selectedCurrency ?? props.currencyCode

  function choose(code: string) {
    props.onSelectCurrency?.(code)
    props.navigationAction.pop()
  }

  function renderRow(code: string) {
    const currency = getCurrencyMap()[code]
    return (
      <Touchable
        hasText
        role="radio"
        aria-checked={code === selected}
        feedback="highlight"
        style={styles.row}
        onPress={() => choose(code)}
      >
        <CountryFlag source={currency?.flag} />
        <FixedSizeText numberOfLines={1} style={styles.symbol}>
          {currency?.symbol}
        </FixedSizeText>
        <MFText mfKey={composeKey(`currency.${code}`)} fallback={code} style={styles.name} />
        {code === selected && <Icon source={tick} />}
      </Touchable>
    )
  }

  return (
    <Page mfKeyTitle="page.select_currency.title">
      <FlatList
        role="radiogroup"
        aria-label={translate('page.select_currency.title')}
        data={useMemo(allCodes, [])}
        initialNumToRender={20}
        keyExtractor={(code) => code}
        renderItem={({ item }) => renderRow(item)}
      />
    </Page>
  )
}

export const SelectCurrencyPage = connector(SelectCurrency)

const styles = StyleSheet.create({
  row: { ...listRow, ...lineBelow, minHeight: 52 },
  symbol: { ...typography.body, minWidth: 44, fontWeight: 'bold', color: color.heading, textAlign: 'left' },
  name: { ...typography.body, flex: 1, color: color.heading },
})
