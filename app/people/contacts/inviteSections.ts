import { createSelector } from 'reselect'
import { regExpFromUserInputString } from '../../account/phone/countrySearch'
import type { RootState } from '../../store/currentStore'

export const KEY_SECTION_INVITE_LIST = 'section-invite-list'

export interface InviteItem {
  e164: string
  _tempSectionKey: typeof KEY_SECTION_INVITE_LIST
}

/** The contacts who are not here yet, the best known first: as one section, or none when there is nobody. */
export const makeSelectPropSections = (applyFilter: boolean) =>
  createSelector(
    ({ friends }: RootState) => friends.e164ToContactMap,
    ({ friends }: RootState) => friends.e164ToTolvaneUserTypedId,
    ({ friends }: RootState) => friends.e164sOrderByIndegreeDescAndDisplayName,
    ({ friends }: RootState) => (applyFilter ? friends.inviteListFilterKeyword : ''),
    (contacts, users, e164s, filterKeyword) => {
      const pattern = regExpFromUserInputString(filterKeyword, 'i')
      const data = e164s
        .filter((e164) => !users[e164] && pattern.test(contacts[e164]?.display_name ?? ''))
        .map((e164): InviteItem => ({ e164, _tempSectionKey: KEY_SECTION_INVITE_LIST }))
      const mfKey = 'page.item_feed.build.label.invite_friends'
      return {
        sections: data.length > 0 ? [{ key: KEY_SECTION_INVITE_LIST, mfKey, data } as const] : [],
        filterKeyword,
      }
    },
  )
