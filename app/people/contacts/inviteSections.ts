import { createSelector } from 'reselect'
import { regExpFromUserInputString } from '../../account/phone/countrySearch'
import type { MessageKey } from '../../i18n/translate'
import type { RootState } from '../../store/currentStore'

const KEY_SECTION_INVITE_LIST = 'section-invite-list'

export interface InviteItem {
  e164: string
  _tempSectionKey: typeof KEY_SECTION_INVITE_LIST
}

export interface InviteSection {
  key: typeof KEY_SECTION_INVITE_LIST
  mfKey: MessageKey
  data: InviteItem[]
}

/** The contacts who have no account yet, the best known first: as one section, or none when there is nobody. */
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
      const section: InviteSection = {
        key: KEY_SECTION_INVITE_LIST,
        mfKey: 'page.item_feed.build.label.invite_friends',
        data,
      }
      return { sections: data.length > 0 ? [section] : [], filterKeyword }
    },
  )
