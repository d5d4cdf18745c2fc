import { expect, test } from 'vitest'
import { formatTextForHashTag, generateProductCaption } from './instagramShare'

test.each([
  ["St. John's Wood", 'stjohnswood'],
  ['Café (Old)', 'café(old)'],
  ['<>!@#$%^&*,"\'[]{}-+=:;/. ', ''],
])('the hashtag of %s', (text, tag) => expect(formatTextForHashTag(text)).toBe(tag))

const town = { sublocality: 'Westminster', locality: 'London' }

test.each([
  [
    { route: 'The Mall', postalCode: 'sw1a 1aa', neighborhood: "St James's", ...town },
    '#themall #SW1A #stjamess #westminster',
  ],
  [{ ...town, neighborhood: 'Westminster' }, '#westminster #london'],
])('a caption names at most four places, the nearest first, and none twice', (address, tags) => {
  const caption = generateProductCaption({
    productName: 'Bicycle',
    isMyProduct: false,
    productFormattedPrice: '£40',
    productCategoryName: 'Toys & Games',
    handle: 'tolvane',
    address,
  })
  expect(caption).toMatch(/^Check out this 'Bicycle' for £40 .* @tolvane /)
  expect(caption).toContain(`#shoplocal ${tags} #toysgames #`)
})
