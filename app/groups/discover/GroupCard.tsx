import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { calculateDistanceInMeter, METRES_PER } from '../../i18n/distance'
import { MFText } from '../../i18n/MFText'
import { formatNumber } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import iconDistance from '../../img/generated/ic_discover_group_distance.png'
import iconMembers from '../../img/generated/ic_discover_group_member_count.png'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, textAtLeast, typography } from '../../ui/theme'
import { GroupPicture } from '../GroupPicture'
import { openGroup } from '../openGroup'
import type { Group } from '../state/group'

interface OwnProps {
  group: Group
  etAttrFrom?: string
}

/** Null where the group's place or mine is unknown. */
function distanceLabel(metres: number, unit: DistanceUnit) {
  if (Number.isNaN(metres)) return null
  const DISTANCE = metres / METRES_PER[unit]
  return translate(`page.discover_groups.group_distance.${unit}`, {
    DISTANCE,
    FORMATTED_DISTANCE: formatNumber({ number: DISTANCE, digits: 1, roundingMode: 'ceil' }),
  })
}

const connector = connectTo((state, { group }: OwnProps) => ({
  distance: distanceLabel(
    calculateDistanceInMeter(getLastKnownGeolocation(state), group.geo),
    state.app.distanceUnit,
  ),
}))

const Figure = ({ icon, text, label }: { icon: ImageSourcePropType; text: string; label?: string }) => (
  <View aria-label={label} role={label ? 'img' : undefined} style={styles.figure}>
    <Icon source={icon} />
    <MFText preformatted={text} style={typography.caption} />
  </View>
)

function Card({ group, distance, etAttrFrom }: OwnProps & ConnectedProps<typeof connector>) {
  const COUNT = group.member_count
  return (
    <Touchable hasText style={styles.card} onPress={() => openGroup(group.id, etAttrFrom)}>
      <GroupPicture group={group} size={76} />
      <View style={styles.texts}>
        <MFText preformatted={group.name} numberOfLines={2} style={styles.name} />
        <View style={styles.figures}>
          {distance && <Figure icon={iconDistance} text={distance} />}
          {COUNT > 0 && (
            <Figure
              icon={iconMembers}
              text={formatNumber({ number: COUNT, withSuffix: true, digits: 1, roundingMode: 'floor' })}
              label={translate('view.group_item.subtitle.member_count', { COUNT })}
            />
          )}
        </View>
        <MFText preformatted={group.description} numberOfLines={2} style={typography.small} />
      </View>
    </Touchable>
  )
}

/** A group that one might join: how far away it is, how large, and what it is about. */
export const GroupCard = connector(Card)

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.m,
    marginHorizontal: space.m,
    marginBottom: space.s,
    padding: space.m,
    borderRadius: radius.card,
    backgroundColor: color.surface,
  },
  texts: { ...textAtLeast(110), gap: 2 },
  name: { ...typography.body, fontWeight: 'bold', color: color.heading },
  figures: { flexDirection: 'row', gap: space.m },
  figure: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
})
