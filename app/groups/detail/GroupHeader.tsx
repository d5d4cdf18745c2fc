import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { formatNumber } from '../../i18n/numbers'
import iconListings from '../../img/generated/ic_group_browse.png'
import arrow from '../../img/generated/icon_chevron_right.png'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { Icon } from '../../ui/pictures/Icon'
import { Bone, Skeleton } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, textAtLeast, typography } from '../../ui/theme'
import { GroupPicture } from '../GroupPicture'
import type { Group } from '../state/group'
import { ExpandableText } from './ExpandableText'

const PICTURE = 90

/** A group's picture, name, size and description. The children are the ways into the group. */
export function GroupHeader({ group, children }: { group: Group; children?: ReactNode }) {
  const number = group.member_count
  const size = {
    GROUP_MEMBER_COUNT: number,
    FORMATTED_GROUP_MEMBER_COUNT: formatNumber({
      number,
      withSuffix: true,
      digits: 1,
      roundingMode: 'floor',
    }),
  }
  return (
    <View style={styles.header}>
      <View style={styles.identity}>
        <GroupPicture group={group} size={PICTURE} />
        <View style={styles.names}>
          <ScreenHeading preformatted={group.name} numberOfLines={3} style={typography.title} />
          <MFText
            mfKey={`page.group_detail.group_info.${group.is_public ? 'public' : 'private'}`}
            mfArgs={size}
            style={styles.stats}
          />
        </View>
      </View>
      {!!group.description && (
        <ExpandableText
          text={group.description}
          numberOfLines={2}
          style={styles.description}
          textStyle={typography.small}
        />
      )}
      {children}
    </View>
  )
}

export const GroupHeaderBones = () => (
  <Skeleton style={styles.identity}>
    <Bone width={PICTURE} height={PICTURE} borderRadius={PICTURE / 2} />
    <View style={[styles.names, styles.bones]}>
      <Bone width="80%" height={20} />
      <Bone width="50%" />
    </View>
  </Skeleton>
)

export const MyListingsRow = ({ count, onPress }: { count: number; onPress(): void }) => (
  <Touchable hasText feedback="highlight" style={styles.row} onPress={() => onPress()}>
    <Icon source={iconListings} size={20} />
    <MFText mfKey="page.group_detail.my_listings" style={styles.rowTitle} />
    <MFText preformatted={String(count)} style={styles.pill} />
    <Icon source={arrow} />
  </Touchable>
)

const styles = StyleSheet.create({
  header: { backgroundColor: color.surface },
  identity: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.l, padding: space.l },
  names: { ...textAtLeast(110), gap: space.xs },
  bones: { gap: space.m },
  stats: { ...typography.small, color: color.textMuted },
  description: { paddingHorizontal: space.l, paddingBottom: space.s },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingVertical: space.s,
    paddingLeft: space.l,
    paddingRight: space.m,
    outlineOffset: -2,
  },
  rowTitle: { ...typography.body, flex: 1, color: color.heading },
  pill: {
    ...typography.small,
    minWidth: 28,
    paddingHorizontal: space.s,
    paddingVertical: 2,
    borderRadius: radius.chip,
    overflow: 'hidden',
    textAlign: 'center',
    fontWeight: 'bold',
    color: color.text,
    backgroundColor: color.placeholder,
  },
})
