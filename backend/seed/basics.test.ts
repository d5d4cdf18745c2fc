import { expect, test } from 'vitest'
import { CATEGORIES, type CategoryKey } from '../../contract/listings/categories'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { categoryId } from './basics'

test.each(Object.entries(CATEGORY_IDS))('the app knows the category of %s by its id', (_, id) => {
  const keys = Object.keys(CATEGORIES) as CategoryKey[]
  expect(keys.map((key) => [key, categoryId(key)])).toContainEqual([expect.any(String), id])
})
