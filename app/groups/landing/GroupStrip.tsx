import { memo, useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSelector } from 'react-redux'
import { isSameLocation } from '../../../device/places/geo'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import pictureEmpty from '../../img/generated/img_no_popular_group.png'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { Strip } from '../../ui/scrolling/Strip'
import { RetryRow } from '../../ui/states/RetryRow'
import { Bone, Skeleton } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, typography } from '../../ui/theme'
import { fetchGroupsAround, type ListAround, useGroupsAround } from '../groupsAround'
import { openGroup } from '../openGroup'
import type { Group } from '../state/group'

const CELL = { width: 260, height: 154 }
const PICTURE = { width: CELL.width, height: 80 }

interface Props {
  list: ListAround
  mfKeyEmpty: MessageKey
  etAttrFrom: string
}

const GroupStripCell = memo(({ group, etAttrFrom }: { group: Group; etAttrFrom: string }) => (
  <Touchable hasText style={styles.cell} onPress={() => openGroup(group.id, etAttrFrom)}>
    <View style={styles.picture}>
      {group.image && (
        <CustomImage
          aria-hidden
          tapToLoad={false}
          source={{ uri: convertUrlForImageOptimization(group.image.url) }}
          resizeMode="cover"
          style={PICTURE}
        />
      )}
    </View>
    <View style={styles.texts}>
      <MFText preformatted={group.name} numberOfLines={2} style={styles.name} />
      <MFText preformatted={group.description} numberOfLines={2} style={typography.caption} />
    </View>
  </Touchable>
))

/** Begins the list anew when the device has moved. */
function useRefreshOnMove(list: ListAround) {
  const here = useSelector(getLastKnownGeolocation)
  const before = useRef(here)
  useEffect(() => {
    if (here && !isSameLocation(here, before.current)) fetchGroupsAround(list, true)
    before.current = here
  }, [list, here])
}

/** The first pages of a list of groups, side by side. */
export const GroupStrip = memo(({ list, mfKeyEmpty, etAttrFrom }: Props) => {
  const { groups, fetchState } = useGroupsAround(list)
  useRefreshOnMove(list)

  if (groups.length > 0)
    return (
      <Strip contentContainerStyle={styles.cells}>
        {groups.map((group) => (
          <GroupStripCell key={group.id} group={group} etAttrFrom={etAttrFrom} />
        ))}
      </Strip>
    )
  if (fetchState.isFetching)
    return (
      <Skeleton style={[styles.cells, styles.bones]}>
        <Bone {...CELL} borderRadius={radius.card} />
        <Bone {...CELL} borderRadius={radius.card} />
      </Skeleton>
    )
  return (
    <View style={styles.band}>
      {fetchState.didFail && (
        <RetryRow mfKey="interface.failed.title" onRetry={() => fetchGroupsAround(list)} />
      )}
      {fetchState.endReached && (
        <>
          <Icon source={pictureEmpty} />
          <MFText mfKey={mfKeyEmpty} style={styles.empty} />
        </>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  cells: { gap: space.m, paddingHorizontal: space.l, paddingVertical: space.xs },
  bones: { flexDirection: 'row', overflow: 'hidden' },
  band: {
    minHeight: CELL.height + 2 * space.xs,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
  },
  empty: { ...typography.small, color: color.textMuted, textAlign: 'center' },
  cell: {
    ...shadow,
    width: CELL.width,
    minHeight: CELL.height,
    borderRadius: radius.card,
    overflow: 'hidden',
    backgroundColor: color.surface,
  },
  picture: { ...PICTURE, backgroundColor: color.placeholder },
  texts: { gap: 2, paddingHorizontal: space.m, paddingTop: space.s, paddingBottom: space.m },
  name: { ...typography.small, fontWeight: 'bold', color: color.heading },
})
