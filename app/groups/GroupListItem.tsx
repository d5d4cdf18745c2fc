import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { MFText } from '../i18n/MFText'
import { timeHelper } from '../i18n/timeHelper'
import { translate } from '../i18n/translate'
import iconLock from '../img/generated/ic_lock.png'
import { firstNameOf } from '../people/names'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getEntity } from '../store/entities/entitySelectors'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, listRow, space, typography } from '../ui/theme'
import { GroupPicture } from './GroupPicture'
import { openGroup } from './openGroup'

export const SUBTITLE_TYPE_MEMBER_COUNT = 'member_count'
const SUBTITLE_TYPE_LAST_UPDATED_BY = 'last_updated_by'

interface OwnProps {
  groupTypedId: TypedId<'group'>
  subtitleType?: typeof SUBTITLE_TYPE_LAST_UPDATED_BY | typeof SUBTITLE_TYPE_MEMBER_COUNT
  /** Stands in place of the time of the last activity. */
  rightView?: ReactNode
  /** The row does not lead to the group. */
  disabled?: boolean
}

const connector = connectTo((state, { groupTypedId }: OwnProps) => {
  const group = getEntity(state, 'group', groupTypedId)
  return { group, updater: firstNameOf(getEntity(state, 'tolvane_user', group?.last_updated_by?.id)) }
})

const timeOf = (time: Date) => timeHelper.format(time, timeHelper.isToday(time) ? 'h:mm a' : 'D MMM')

function Row({
  group,
  updater,
  subtitleType = SUBTITLE_TYPE_LAST_UPDATED_BY,
  rightView,
  disabled,
}: OwnProps & ConnectedProps<typeof connector>) {
  if (!group) return null
  const subtitle =
    subtitleType === SUBTITLE_TYPE_MEMBER_COUNT
      ? translate('view.group_item.subtitle.member_count', { COUNT: group.member_count })
      : updater && translate('page.group_landing.updated_by', { NAME: updater })
  const content = (
    <>
      <GroupPicture group={group} size={48} />
      <View style={styles.texts}>
        <View style={styles.titleLine}>
          <MFText preformatted={group.name} numberOfLines={2} style={styles.name} />
          {!group.is_public && (
            <View role="img" aria-label={translate('group.privacy.private_group')}>
              <Icon source={iconLock} size={14} />
            </View>
          )}
        </View>
        {subtitle !== '' && <MFText preformatted={subtitle} numberOfLines={1} style={styles.subtitle} />}
      </View>
      {rightView ??
        (group.last_active_at && (
          <MFText preformatted={timeOf(group.last_active_at)} style={typography.caption} />
        ))}
    </>
  )
  return (
    <View style={styles.ground}>
      {disabled ? (
        <View style={styles.row}>{content}</View>
      ) : (
        <Touchable
          hasText
          feedback="highlight"
          style={styles.row}
          onPress={() => openGroup(group.id, 'group-list')}
        >
          {content}
        </Touchable>
      )}
    </View>
  )
}

/** One of my groups in a list. */
export const GroupListItem = connector(Row)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.surface, borderBottomWidth: 1, borderColor: color.hairline },
  row: { ...listRow, paddingVertical: space.m },
  texts: { flex: 1 },
  titleLine: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  name: { ...typography.body, flexShrink: 1, color: color.heading },
  subtitle: { ...typography.small, color: color.textMuted },
})
