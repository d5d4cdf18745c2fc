import { expect, test } from 'vitest'
import { CATEGORY_IDS } from '../../../contract/listings/listingRecords'
import { ItemAsset } from './ItemAsset'
import { type SellItemState, sellItemInitialState } from './sellItem'
import { validateSellItemState } from './validation'

const photo = ItemAsset.fromImage({ imageFileURL: 'file:///a', imageIsFromLibrary: false })
const complete: Partial<SellItemState> = {
  itemName: 'Bike',
  itemCategoryTypedId: 'category/bicycles',
  itemAssets: [photo],
}
const amongCars: Partial<SellItemState> = {
  ...complete,
  itemCategoryTypedId: `category/${CATEGORY_IDS.cars}`,
}
const car = {
  ...amongCars,
  car_selling_car: true,
  car_make: 'ariel',
  car_model: 'Runabout',
  car_year: '1980s',
}
const job = (job_salary_from: string, job_salary_to: string): Partial<SellItemState> => ({
  ...complete,
  itemCategoryTypedId: `category/${CATEGORY_IDS.jobs}`,
  job_salary_from,
  job_salary_to,
})

test.each<[string, Partial<SellItemState>, string[]]>([
  ['an empty form', {}, ['name_and_category', 'name_and_category', 'please_upload_photo']],
  ['a name of spaces', { ...complete, itemName: '  ' }, ['name_and_category']],
  ['a failed upload', { ...complete, itemAssets: [photo.markImageUploadResult()] }, ['upload_media_error']],
  ['a roof rack among the cars', { ...amongCars, car_distance: '01' }, []],
  ['a car', { ...car, car_distance: '0.5' }, []],
  ['a car without a model', { ...car, car_model: '' }, ['required_fields']],
  ['a mileage of "1."', { ...car, car_distance: '1.' }, ['require_number']],
  ['a salary without an upper end', job('1000', ''), []],
  ['a salary without a lower end', job('', '500'), ['job_salary']],
  ['a salary that falls', job('600', '500'), ['job_salary', 'job_salary']],
  ['a salary with a fraction', job('12.5', ''), ['require_integer']],
])('%s', (_, fields, messages) => {
  const { infos } = validateSellItemState({ sellItem: { ...sellItemInitialState, ...fields } })
  expect(infos.map(({ mfKey }) => mfKey.split('.').at(-1))).toEqual(messages)
})
