import { CURRENCIES_WITHOUT_SYMBOL, CURRENCY_SYMBOLS, SHARED_CURRENCIES } from './currencyTable'

const DEFAULT_CURRENCY = 'GBP'

/** The code itself for a currency without a symbol. */
export const getCurrencySymbolByCurrencyCode = (currencyCode: string): string =>
  (Object.hasOwn(CURRENCY_SYMBOLS, currencyCode) && CURRENCY_SYMBOLS[currencyCode]) || currencyCode

/** Prices show two at most, whatever the currency. */
export function decimalsOfCurrency(currency: string | null | undefined): number {
  if (!currency) return 2
  const format = new Intl.NumberFormat('en', { style: 'currency', currency })
  return Math.min(2, format.resolvedOptions().maximumFractionDigits ?? 2)
}

export function getCurrencyCodeByCountryCode(countryCode: string | null | undefined): string {
  const isUsedThere = (currencyCode: string) =>
    (SHARED_CURRENCIES[currencyCode] ?? currencyCode.slice(0, 2)).split(' ').includes(countryCode ?? '')
  return (
    [...Object.keys(CURRENCY_SYMBOLS), ...CURRENCIES_WITHOUT_SYMBOL].find(isUsedThere) ?? DEFAULT_CURRENCY
  )
}
