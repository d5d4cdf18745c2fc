import { USER_COUNTERS, VERIFIED_FLAGS } from '../../../contract/people/peopleRecords'
import type { AnyRecord, RecordOf } from '../../../contract/records'
import { type Asset, isAsset } from '../../../contract/values'
import { mergeAsset } from './assets'

export const snakeToPascalCase = (text: string): string =>
  text.replace(/^[a-z]|[-_][a-zA-Z]/g, (match) => match.slice(-1).toUpperCase())

/** The asset with the address of another picture, which lies in the same folder. */
const placeholder = (picture: Asset, fileName: string): Asset => ({
  ...picture,
  url: picture.url.replace(/\/[^/]*$/, `/${fileName}`),
})

function storedProduct(product: RecordOf<'product'>): RecordOf<'product'> {
  if (!product.is_shutdown) return product
  return {
    ...product,
    name: 'Removed Listing',
    description: '',
    price: null,
    likeCount: 0,
    topic_count: 0,
    geo: null,
    display_geo: null,
    location: null,
    specific_data: null,
    grg_addr_components: null,
    is_first_media_video: false,
    firstProductImage:
      product.firstProductImage && placeholder(product.firstProductImage, 'dummy-product.png'),
  }
}

const CLOSED_ACCOUNT_NAME = 'Former Zuvirodu'

const CLOSED_ACCOUNT: Partial<RecordOf<'tolvane_user'>> = {
  ...Object.fromEntries(USER_COUNTERS.map((counter) => [counter, 0])),
  ...Object.fromEntries(VERIFIED_FLAGS.map((flag) => [flag, false])),
  displayFirstName: CLOSED_ACCOUNT_NAME,
  displayFullName: CLOSED_ACCOUNT_NAME,
  introduction: '',
  new_item_notification_enabled: false,
  campaign: null,
  campaignTags: null,
  channel: null,
  countryCode: null,
  filterDistance: null,
  intercomId: null,
  last_push_rating: null,
  profileCoverPic: null,
  theme: null,
  shop_name: null,
  website_url: null,
}

function storedUser(user: RecordOf<'tolvane_user'>, stored?: AnyRecord): RecordOf<'tolvane_user'> {
  const keepsSnooze = stored?.recordType === 'tolvane_user' && typeof user.is_snoozed !== 'boolean'
  const named = {
    ...user,
    is_snoozed: keepsSnooze ? stored.is_snoozed : user.is_snoozed,
    displayFirstName: user.shop_name || user.display_first_name,
    displayFullName: user.shop_name || user.display_full_name,
  }
  if (!user.is_shutdown) return named
  const profilePic = user.profilePic && placeholder(user.profilePic, 'defaultProfilePic.v4.png')
  return { ...named, ...CLOSED_ACCOUNT, profilePic }
}

const storedGroup = (group: RecordOf<'group'>): RecordOf<'group'> => ({
  invite_only: false,
  disabled: false,
  is_default_image: true,
  last_active_at: group.updatedAt,
  ...group,
})

/** The assets of the record that replace one of the stored record. A newly chosen file is left as it is. */
function mergedAssets(record: AnyRecord, stored: AnyRecord): Record<string, Asset> {
  const merged: Record<string, Asset> = {}
  for (const [field, value] of Object.entries(record)) {
    const before: unknown = Reflect.get(stored, field)
    if (isAsset(value) && !value.file && isAsset(before)) merged[field] = mergeAsset(before, value)
  }
  return merged
}

/** A copy without the included records, which live in their own tables. Computed numbers stay. */
export function cloneSkygearRecord<Source extends AnyRecord>(record: Source): Source {
  const numbers = Object.entries(record.$transient ?? {}).filter(([, value]) => typeof value === 'number')
  return { ...record, $transient: Object.fromEntries(numbers) }
}

/** The record as the entity tables keep it, given what they hold under its id. */
export function storedForm(record: AnyRecord, stored: AnyRecord | undefined): AnyRecord {
  const copy: AnyRecord = Object.assign(
    cloneSkygearRecord(record),
    record.$record_type && { [`from${snakeToPascalCase(record.$record_type)}`]: true },
    stored && mergedAssets(record, stored),
  )
  switch (copy.recordType) {
    case 'product':
      return storedProduct(copy)
    case 'tolvane_user':
      return storedUser(copy, stored)
    case 'group':
      return storedGroup(copy)
    default:
      return copy
  }
}
