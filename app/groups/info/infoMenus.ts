import { ROLE_ADMIN } from '../../../contract/groups/groupRecords'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { flagUser } from '../../account/me/blocking'
import { askForFlagReason } from '../../deal/listing/listingDialogs'
import { timeHelper } from '../../i18n/timeHelper'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import { fullNameOf } from '../../people/names'
import type { AsyncThunk, Thunk } from '../../store/action'
import { type ActionSheetItem, actionSheetAction } from '../../store/alerts/actionSheetAction'
import { alertAction } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import type { Membership } from '../state/group'
import { fetchJoinedGroups } from '../state/groupLists'
import {
  blockMemberFromGroup,
  leaveGroup,
  makeAsGroupAdmin,
  removeMemberFromGroup,
  saveMuteSettings,
} from '../state/membership'

const MUTE_SPANS = [
  [8, 'hour'],
  [1, 'week'],
  [1, 'month'],
  [1, 'year'],
] as const

const showConfirmAlert =
  (mfKeyTitle: MessageKey, mfArgsTitle: MessageArgs, step: AsyncThunk): Thunk =>
  (dispatch) =>
    dispatch(
      alertAction.two({
        mfKeyTitle,
        mfArgsTitle,
        positive: { mfKey: 'verb.confirm', callback: () => dispatch(step) },
        negative: { mfKey: 'verb.cancel' },
      }),
    )

const showMuteSheet =
  (groupTypedId: TypedId<'group'>, isMuted: boolean): Thunk =>
  (dispatch) => {
    const now = timeHelper.currentTime()
    const muteUntil = (end: Date | null) => () => dispatch(saveMuteSettings(groupTypedId, end))
    const spans = MUTE_SPANS.map(
      ([NUM, unit]): ActionSheetItem => ({
        mfKey: `page.group_info.some_${unit}s`,
        mfArgs: { NUM },
        callback: muteUntil(now.add(NUM, unit).toDate()),
      }),
    )
    const unmute: ActionSheetItem = { mfKey: 'interface.group.unmute', callback: muteUntil(null) }
    const items = isMuted ? [unmute, ...spans] : spans
    dispatch(actionSheetAction.show({ mfKeyTitle: 'page.group_info.mute', items }))
  }

/** What an admin can do about a member. */
const showMemberSheet =
  (person: RecordOf<'tolvane_user'>, membership: Membership): Thunk =>
  (dispatch) => {
    const mfArgs = { NAME: fullNameOf(person) }
    const confirmed = (
      mfKey: MessageKey,
      question: MessageKey,
      step: AsyncThunk<unknown>,
      done: MessageKey,
    ) => ({
      mfKey,
      callback: () =>
        dispatch(
          showConfirmAlert(question, mfArgs, async () => {
            await dispatch(step)
            dispatch(toastAction.show({ mfKey: done, mfArgs }))
          }),
        ),
    })
    const makeAdmin = confirmed(
      'page.group_info.make_admin',
      'page.group_info.make_someone_admin',
      makeAsGroupAdmin(membership),
      'page.group_info.someone_has_been_set_as_admin',
    )
    const block = confirmed(
      'page.group_info.block_this_user',
      'page.group_info.block_someone_from_group',
      blockMemberFromGroup(membership.group.id, person, membership),
      'page.group_info.someone_has_been_blocked_from_group',
    )
    const remove = confirmed(
      'page.group_info.remove_this_user',
      'page.group_info.remove_someone_from_group',
      removeMemberFromGroup(membership.group.id, person, membership),
      'page.group_info.someone_has_been_remove_from_group',
    )
    const flag: ActionSheetItem = {
      mfKey: 'page.group_info.flag_user',
      callback: () =>
        askForFlagReason('page.product_details.label.flag_inappropriate_user', person.id, (reason) =>
          dispatch(flagUser(person._id, reason)),
        ),
    }
    const items = membership.role === ROLE_ADMIN ? [flag, remove] : [makeAdmin, block, flag, remove]
    dispatch(
      actionSheetAction.show({
        preformattedTitle: mfArgs.NAME,
        items,
        destructiveButtonIndex: items.length - 1,
      }),
    )
  }

const askToLeave = (groupTypedId: TypedId<'group'>) =>
  showConfirmAlert('page.group_info.confirm_to_leave_group', {}, async (dispatch) => {
    await dispatch(leaveGroup(groupTypedId))
    await dispatch(fetchJoinedGroups({ refresh: true }))
  })

export const infoMenus = { showMuteSheet, showMemberSheet, askToLeave }
