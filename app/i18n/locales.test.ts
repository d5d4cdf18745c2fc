import { expect, test } from 'vitest'
import { getDirection, prioritizeLocales } from './locales'

test.each([
  [['en'], ['fr-FR', 'en-GB'], 'en', ['en']],
  [['en'], ['fr-FR'], 'EN', ['en']],
  [['en'], null, null, []],
  [['en'], ['en-GB', 'en-gb', 'en-US'], null, ['en', 'en']],
  [['en', 'zh-Hant'], 'zh-hant-tw', 'en', ['zh-Hant', 'en']],
  [['en', 'en-US'], 'en-US-u-ca-gregory', null, ['en-US']],
  [['en'], 'en-a-bbb-x-ccc', null, ['en']],
  [['x-Private', 'i-klingon'], ['X-private', 'i-klingon'], null, ['x-private', 'i-klingon']],
  [[], [], 'DE-u-yy-t-xx-x-AB', ['de-t-xx-u-yy-x-ab']],
])('from %j for %j with default %s: %j', (available, requested, defaultLocale, result) => {
  expect(prioritizeLocales(available, requested, defaultLocale)).toEqual(result)
})

test.each(['en--GB', 'en_GB', 'sl-rozaj-rozaj', 'en-a-bbb-a-ccc'])('%s is no language tag', (tag) => {
  expect(() => prioritizeLocales('en', tag)).toThrow(tag)
})

test('the primary language decides the direction', () => {
  expect(['ar-EG', 'he', 'en-GB', 'arn'].map(getDirection)).toEqual(['rtl', 'rtl', 'ltr', 'ltr'])
})
