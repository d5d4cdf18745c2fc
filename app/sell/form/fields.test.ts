import { expect, test } from 'vitest'
import { CATEGORIES } from '../../../contract/listings/categories'
import { ALL_SPECIFIC_KEYS } from '../../../contract/listings/listingVocabularies'
import { composeKey, translate } from '../../i18n/translate'
import { wordKey } from '../item/specificDataView'
import * as fields from './fields'

const rows = [...Object.values(fields), ...Object.values(fields.CATEGORY_FIELDS)]
  .flat()
  .filter((row) => typeof row === 'object' && 'field' in row)

// The first is the switch above a car's rows. The form does not ask for the second.
const WITHOUT_A_ROW = ['car_selling_car', 'car_age_type']

test('everything that a listing may hold has its row in the form, and every word a text', () => {
  const asked = new Set<string>(rows.map(({ field }) => field))
  expect(ALL_SPECIFIC_KEYS.filter((key) => !asked.has(key))).toEqual(WITHOUT_A_ROW)

  const keys = rows.flatMap((row) =>
    row.input === 'choice'
      ? [row.prefix, row.unitPrefix].flatMap((prefix) =>
          row.words.map((word) => prefix && wordKey(prefix, word)),
        )
      : [],
  )
  const categories = Object.keys(CATEGORIES).map((key) => composeKey(`category.${key}`))
  expect([...keys, ...categories].filter((key) => key && !translate(key))).toEqual([])
})
