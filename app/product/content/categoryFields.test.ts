import { expect, test } from 'vitest'
import { CATEGORY_IDS, type SpecificData } from '../../../contract/listings/listingRecords'
import { reference } from '../../../contract/values'
import { categoryFields } from './categoryFields'

const linesOf = (category: keyof typeof CATEGORY_IDS, specific_data: SpecificData) =>
  categoryFields({
    category: reference('category', CATEGORY_IDS[category]),
    currency: 'GBP',
    specific_data,
  }).map(({ label, value }) => `${label}: ${value}`)

test.each<[SpecificData, string]>([
  [{ job_salary_to: 30 }, 'Salary: Competitive Salary'],
  [{ job_salary_from: 1900, job_salary_unit: 'monthly' }, 'Salary: £ 1,900 per month'],
  [{ job_salary_from: 12, job_salary_to: 14, job_salary_unit: 'hourly' }, 'Salary: £ 12 - 14 per hour'],
])('a job begins with its salary: %j', (data, line) => {
  expect(linesOf('jobs', data)[0]).toBe(line)
})

test('a car has no salary, and no line for what is empty or 0', () => {
  expect(linesOf('cars', { car_selling_car: true, car_doors: 0, car_model: '' })).toEqual([])
})
