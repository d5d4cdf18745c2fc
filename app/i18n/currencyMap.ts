import type { ImageSourcePropType } from 'react-native'
import { CURRENCY_SYMBOLS, flagRegionOfCurrency } from './currencyTable'
import { flags } from './generated/flags'

export interface Currency {
  symbol: string
  flag: ImageSourcePropType | undefined
}

let currencyMap: Readonly<Record<string, Currency>> | undefined

/** The currencies to choose from, by code. The catalogue names each under `currency.<code>`. */
export function getCurrencyMap(): Readonly<Record<string, Currency>> {
  currencyMap ??= Object.fromEntries(
    Object.entries(CURRENCY_SYMBOLS).map(([code, symbol]) => {
      const region = flagRegionOfCurrency(code)
      return [code, { symbol, flag: region ? flags[region] : undefined }]
    }),
  )
  return currencyMap
}
