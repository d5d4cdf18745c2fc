import { type ConnectedProps, connectTo } from '../../store/connect'
import { growingWithType } from '../../ui/theme'
import { UserRow } from '../rows/UserRow'
import { inviteFriend } from './contactsAction'

export const contactRowHeight = () => growingWithType(76)

interface OwnProps {
  e164: string
  /** Where the row stands, for analytics. */
  etAttrVia: string
}

const connector = connectTo(
  ({ friends }, { e164 }: OwnProps) => ({
    contact: friends.e164ToContactMap[e164],
    inDegree: friends.e164ToInDegreeMap[e164] ?? 0,
    isInvited: e164 in friends.invitedE164Map,
  }),
  { actions: { inviteFriend } },
)

function Row({
  e164,
  etAttrVia,
  contact,
  inDegree,
  isInvited,
  actions,
}: OwnProps & ConnectedProps<typeof connector>) {
  return (
    <UserRow
      height={contactRowHeight()}
      mfPreformattedTitle={contact?.display_name}
      mfPreformattedSubtitle={contact?.raw_phone_number}
      mfKeySubsubtitle="page.item_feed.label.has_friends_on_tolvane"
      mfArgsSubsubtitle={{ NUM: inDegree }}
      showPrimaryButton
      primaryButtonType={isInvited ? 'invited' : 'invite'}
      onPrimaryButtonPress={() => actions.inviteFriend({ e164, inviteType: 'list', via: etAttrVia })}
    />
  )
}

/** A contact of the address book, who can be invited by SMS as often as one likes. */
export const InviteContactRow = connector(Row)
