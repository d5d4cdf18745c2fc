import { expect, test } from 'vitest'
import { catalogue } from './catalogue'
import { composeKey, list, type MessageArgs, type MessageKey, textOf, translate } from './translate'

test('every message gives a text with no notation left in it', () => {
  for (const [key, source] of Object.entries(catalogue)) {
    const names = source.match(/(?<=\{)[A-Z_\d]+(?=[,}])/g) ?? []
    for (const value of [undefined, 0, 1, 2, 'true']) {
      const text = translate(key as MessageKey, Object.fromEntries(names.map((name) => [name, value])))
      if (source.includes('{')) expect(text, key).not.toMatch(/[{}]|undefined|\[object/)
      else expect(text, key).toBe(source)
    }
  }
})

const BADGE = 'page.inbox.product_list.cell.product_interest_count'
const MILEAGE = 'page.product_details.label.car_distance'

test.each<[MessageKey, MessageArgs, string]>([
  [BADGE, { COUNT: 99 }, '99'],
  [BADGE, { COUNT: 100 }, '99+'],
  [MILEAGE, { NUM: 804 }, '0 miles'],
  [MILEAGE, { NUM: 805 }, '1 miles'],
  [MILEAGE, { NUM: 2414.016 }, '2 miles'],
  [MILEAGE, { NUM: 198_683_204 }, '123,456 miles'],
])('%s with %o reads %s', (key, args, text) => {
  expect(translate(key, args)).toBe(text)
})

test('a ready text wins over the key, and the key over the fallback', () => {
  const setting = (value: string) => composeKey(`image_auto_download_options.${value}`)
  expect(textOf({ mfKey: setting('Wi-Fi'), preformatted: 'Ready' })).toBe('Ready')
  expect(textOf({ mfKey: setting('Wi-Fi'), preformatted: '', fallback: 'Other' })).toBe('Wi-Fi')
  expect(textOf({ mfKey: setting('wi-fi'), fallback: 'Other' })).toBe('Other')
  expect(textOf({ mfKey: setting('wi-fi') })).toBe('')
  // @ts-expect-error: no key of the catalogue fits this template
  expect(translate(composeKey(`categry.${String('bikes')}`))).toBe('')
})

test.each([
  [[], ''],
  [['Bikes'], 'Bikes'],
  [['Bikes', 'Books'], 'Bikes and Books'],
  [['Bikes', 'Books', 'Toys'], 'Bikes, Books and Toys'],
])('lists %j as "%s"', (items, text) => {
  expect(list(items)).toBe(text)
})
