import { SUPPORT_USER_NAME, validateFullName } from '../../../contract/people/nameRules'
import type { RecordOf } from '../../../contract/records'
import { type TypedId, typed, typeless } from '../../../contract/values'
import { deviceState } from '../../../device/core/facility'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_UPDATED } from '../../store/eventNames'
import { storage } from '../../store/storage/storage'

type Fields = Partial<RecordOf<'tolvane_user'>>

const held = deviceState((): { fields: Fields } => ({ fields: {} }))

/** Lets the next start show the profile before the server answers. */
function mirror({ _id, display_full_name, profilePic, profileCoverPic, filterDistance }: Fields) {
  return Promise.all([
    _id && storage.setProfileId(typed('tolvane_user', _id)),
    display_full_name && storage.setProfileDisplayFullName(display_full_name),
    profilePic?.url && storage.setProfilePic(profilePic.url),
    profileCoverPic?.url && storage.setProfileCoverPic(profileCoverPic.url),
    storage.setProfileFilterDistance(filterDistance ?? null),
  ])
}

/** My public record for code that runs outside the store. Screens and actions read `getMe`. */
export const meTolvaneUser = {
  /** Empty between a logout and the next session. */
  get fields(): Fields {
    return held().fields
  },
  get typelessId(): string | null {
    return typeless(held().fields._id)
  },
  get id(): TypedId<'tolvane_user'> | null {
    return typed('tolvane_user', held().fields._id)
  },

  /**
   * Fields that the record lacks keep their values, unless the record is another person's. A record older than the last
   * one changes nothing.
   */
  async updateCurrentUser(record: Fields, persist = true): Promise<void> {
    const _id = typeless(record._id) ?? held().fields._id
    const earlier = _id === held().fields._id ? held().fields : {}
    if (record.updatedAt && earlier.updatedAt && record.updatedAt < earlier.updatedAt) return
    held().fields = { ...earlier, ...record, _id }
    if (persist) await mirror(held().fields)
    if (!record.disabled) eventBus.emit(ACTION_USER_UPDATED)
  },

  isProfileFinished(): boolean {
    const { display_full_name, profilePic } = held().fields
    const isNamed = display_full_name === SUPPORT_USER_NAME || validateFullName(display_full_name)
    return isNamed && Boolean(profilePic)
  },

  forget(): void {
    held().fields = {}
  },
}
