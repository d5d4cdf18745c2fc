import { isCategoryCar, isCategoryJob } from '../../data/records/productStatus'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import type { RootState } from '../../store/currentStore'
import type { SellItemState } from './sellItem'

interface Rule {
  outputKey: `${string}${'IsValid' | 'HaveNoErrors'}`
  applies?(item: SellItemState): boolean
  passes(item: SellItemState): boolean
  mfKey: MessageKey
  mfArgs?: MessageArgs
}

const DECIMAL = /^(?:0|[1-9]\d*)(?:\.\d+)?$/
const WHOLE_NUMBER = /^(?:0|[1-9]\d*)$/

type TextKey = {
  [Key in keyof SellItemState]: SellItemState[Key] extends string | null ? Key : never
}[keyof SellItemState]

const required = (key: TextKey) => (item: SellItemState) => Boolean(item[key]?.trim())
const emptyOr = (key: TextKey, pattern: RegExp) => (item: SellItemState) =>
  !item[key] || pattern.test(item[key])

const car = (item: SellItemState) => isCategoryCar(item.itemCategoryTypedId) && item.car_selling_car
const job = (item: SellItemState) => isCategoryJob(item.itemCategoryTypedId)

const numberIn = (text: string | null) => Number.parseFloat(text ?? '')

/** An upper end that is no number sets no limit. */
const startsBelowTheEnd = ({ job_salary_from: from, job_salary_to: to }: SellItemState) =>
  !from || (Number.isFinite(numberIn(from)) && !(numberIn(from) > numberIn(to)))

const endsAboveTheStart = ({ job_salary_from: from, job_salary_to: to }: SellItemState) =>
  !to || numberIn(to) >= numberIn(from)

/** The rules of the form, in the order of their messages. A field that is not named here may hold anything. */
// biome-ignore format: one row a line
const SELL_ITEM_VALIDATION_RULES = [
  { outputKey: 'itemNameIsValid', passes: required('itemName'), mfKey: 'page.sell_item.alert.content.name_and_category' },
  { outputKey: 'itemCategoryTypedIdIsValid', passes: required('itemCategoryTypedId'), mfKey: 'page.sell_item.alert.content.name_and_category' },
  { outputKey: 'itemAssetsIsValid', passes: (item) => item.itemAssets.length > 0, mfKey: 'page.sell_item.alert.please_upload_photo', mfArgs: { NUM: 1 } },
  { outputKey: 'itemAssetsHaveNoErrors', passes: (item) => !item.itemAssets.some((held) => held.hasFailed), mfKey: 'page.sell_item.alert.content.upload_media_error' },
  { outputKey: 'carMakeIsValid', applies: car, passes: required('car_make'), mfKey: 'page.sell_item.alert.content.required_fields' },
  { outputKey: 'carModelIsValid', applies: car, passes: required('car_model'), mfKey: 'page.sell_item.alert.content.required_fields' },
  { outputKey: 'carYearIsValid', applies: car, passes: required('car_year'), mfKey: 'page.sell_item.alert.content.required_fields' },
  { outputKey: 'carDistanceIsValid', applies: car, passes: emptyOr('car_distance', DECIMAL), mfKey: 'page.sell_item.alert.content.require_number' },
  { outputKey: 'jobSalaryFromIsValid', applies: job, passes: emptyOr('job_salary_from', WHOLE_NUMBER), mfKey: 'page.sell_item.alert.content.require_integer' },
  { outputKey: 'jobSalaryFromIsValid', applies: job, passes: startsBelowTheEnd, mfKey: 'page.sell_item.alert.content.job_salary' },
  { outputKey: 'jobSalaryToIsValid', applies: job, passes: emptyOr('job_salary_to', WHOLE_NUMBER), mfKey: 'page.sell_item.alert.content.require_integer' },
  { outputKey: 'jobSalaryToIsValid', applies: job, passes: endsAboveTheStart, mfKey: 'page.sell_item.alert.content.job_salary' },
] as const satisfies Rule[]

type RuleFlag = (typeof SELL_ITEM_VALIDATION_RULES)[number]['outputKey']

export type ValidityFlag = RuleFlag | 'itemPriceIsValid'

export function validateSellItemState({ sellItem: item }: Pick<RootState, 'sellItem'>) {
  const rules: readonly Rule[] = SELL_ITEM_VALIDATION_RULES
  const broken = rules.filter(({ applies, passes }) => (applies?.(item) ?? true) && !passes(item))
  const flags = rules.map(({ outputKey }) => [
    outputKey,
    !broken.some((rule) => rule.outputKey === outputKey),
  ])
  return {
    ...(Object.fromEntries(flags) as Record<RuleFlag, boolean>),
    itemPriceIsEmptyOrZero: !item.itemPriceNumber,
    itemPriceIsValid: item.itemPriceNumber >= 0,
    itemAssetsAreAllUploaded: item.itemAssets.every((held) => held.isUploaded),
    infos: broken.map(({ mfKey, mfArgs }) => ({ mfKey, mfArgs })),
  }
}
