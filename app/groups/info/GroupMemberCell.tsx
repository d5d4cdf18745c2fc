import { StyleSheet, View } from 'react-native'
import { ROLE_ADMIN } from '../../../contract/groups/groupRecords'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import iconMore from '../../img/generated/ic_group_member_more.png'
import { Avatar } from '../../people/Avatar'
import { fullNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, typography } from '../../ui/theme'
import type { Membership } from '../state/group'
import { rowStyles } from './infoRows'

interface OwnProps {
  membershipTypedId: TypedId<'group_tolvane_user'>
  meIsAdmin: boolean
  onPress(person: RecordOf<'tolvane_user'>, membership: Membership): void
}

const connector = connectTo((state, { membershipTypedId }: OwnProps) => {
  const membership = getEntity(state, 'group_tolvane_user', membershipTypedId)
  const personTypedId = membership?.tolvane_user.id
  return {
    membership,
    person: getEntity(state, 'tolvane_user', personTypedId),
    isMe: personTypedId === getMyTypedId(state),
  }
})

function Cell({ membership, person, isMe, meIsAdmin, onPress }: OwnProps & ConnectedProps<typeof connector>) {
  if (!membership || !person) return null
  return (
    <Touchable
      hasText
      feedback="highlight"
      disabled={isMe}
      style={[rowStyles.row, rowStyles.tall]}
      onPress={() => onPress(person, membership)}
    >
      <Avatar person={person} size={40} />
      <View style={styles.names}>
        <MFText preformatted={fullNameOf(person)} numberOfLines={2} style={rowStyles.title} />
        {membership.role === ROLE_ADMIN && <MFText mfKey="page.group_info.admin" style={styles.role} />}
      </View>
      {meIsAdmin && !isMe && <Icon source={iconMore} />}
    </Touchable>
  )
}

export const GroupMemberCell = connector(Cell)

const styles = StyleSheet.create({
  names: { flex: 1 },
  role: { ...typography.caption, color: color.brandText },
})
