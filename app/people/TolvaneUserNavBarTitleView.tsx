import { PureComponent } from 'react'
import { type ImageSourcePropType, PixelRatio, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import type { MaybeTypedId, TypedId } from '../../contract/values'
import { MFText } from '../i18n/MFText'
import { formatNumber } from '../i18n/numbers'
import { type MessageKey, translate } from '../i18n/translate'
import iconFollowers from '../img/generated/ic_title_followers.png'
import iconListings from '../img/generated/ic_title_listings.png'
import iconThumbs from '../img/generated/ic_title_thumbs.png'
import iconEmail from '../img/generated/ic_verified_email.png'
import iconIdentity from '../img/generated/ic_verified_identity.png'
import iconMobile from '../img/generated/ic_verified_mobile.png'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId } from '../store/currentUser'
import { getEntity, getProductTypedIdToGroupToTolvaneUserTypedId } from '../store/entities/entitySelectors'
import { FixedSizeText } from '../ui/FixedSizeText'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, ROOMY_WIDTH, space } from '../ui/theme'
import { Avatar } from './Avatar'
import { firstNameOf, fullNameOf, shopNameOf } from './names'
import { OfficialMark } from './OfficialMark'
import { LiveActiveTime } from './presence/LiveActiveTime'

const MOST_TEAM_AVATARS = 3
/** The width from which a screen has room for any picture beside the name, in type of the usual size. */
const NARROWEST_WITH_PICTURE = 300

const BADGES = [
  { icon: iconMobile, ways: ['mobile'] },
  { icon: iconEmail, ways: ['email'] },
  { icon: iconIdentity, ways: ['facebook', 'google', 'apple'] },
] as const

function Badges({ user }: { user: RecordOf<'tolvane_user'> }) {
  return BADGES.map(({ icon, ways }) => {
    const way = ways.find((candidate) => user[`${candidate}_verified`])
    if (!way) return null
    const label = translate(`page.profile.trust_list.label.verification.${way}`, { NAME: firstNameOf(user) })
    return (
      <View key={way} role="img" aria-label={label}>
        <Icon source={icon} />
      </View>
    )
  })
}

function Count(props: { icon: ImageSourcePropType; mfKey: MessageKey; count?: number; onPress?(): void }) {
  const { icon, mfKey, count = 0, onPress } = props
  return (
    <Touchable
      mfKeyLabel={mfKey}
      mfArgsLabel={{ COUNT: count }}
      hitSlop={{ bottom: space.s }}
      style={styles.count}
      onPress={() => onPress?.()}
    >
      <Icon source={icon} />
      <FixedSizeText style={styles.detail}>
        {formatNumber({ number: count, withSuffix: true, digits: 1 })}
      </FixedSizeText>
    </Touchable>
  )
}

const TeamAvatar = connectTo((state, { id }: { id: TypedId<'tolvane_user'> }) => ({
  person: getEntity(state, 'tolvane_user', id),
}))(({ person }: { person: RecordOf<'tolvane_user'> | null }) => (
  <Avatar person={person} size={22} style={styles.teamAvatar} />
))

interface OwnProps {
  tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>
  /** Shows the members of this listing's teams. */
  productTypedId?: MaybeTypedId<'product'>
  /** Shows the name of the person's shop, if it has one. */
  isShop?: boolean
  /** Several buttons stand beside it. On a narrow screen the picture then makes room. */
  isCrowded?: boolean
  onTitlePress?(): void
  onImagePress?(): void
  onIconProductPress?(): void
  onIconThumbUpPress?(): void
  onIconFollowerPress?(): void
  onPressTeamMembers?(): void
}

const connector = connectTo((state, { tolvaneUserTypedId, productTypedId }: OwnProps) => ({
  user: getEntity(state, 'tolvane_user', tolvaneUserTypedId),
  isMe: tolvaneUserTypedId === getMyTypedId(state),
  teams: getProductTypedIdToGroupToTolvaneUserTypedId(state, productTypedId),
  roomForType: state.device.width / PixelRatio.getFontScale(),
}))

class TitleView extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  private get team() {
    const { teams, tolvaneUserTypedId } = this.props
    const members = new Set(Object.values(teams).flatMap((team) => team.toArray()))
    return [...members].filter((id) => id !== tolvaneUserTypedId)
  }

  private get isSqueezed() {
    const { isCrowded, roomForType, user } = this.props
    const hasMore = user?.is_anonymous || this.team.length > 0
    return isCrowded && roomForType < (hasMore ? ROOMY_WIDTH : NARROWEST_WITH_PICTURE)
  }

  private renderTeam() {
    const { isCrowded, roomForType, onPressTeamMembers } = this.props
    if (isCrowded && roomForType < NARROWEST_WITH_PICTURE) return null
    const shown = this.team.slice(0, this.isSqueezed ? MOST_TEAM_AVATARS - 1 : MOST_TEAM_AVATARS)
    if (shown.length === 0) return null
    return (
      <Touchable
        mfKeyLabel="page.item_chat_members.members.label.team"
        style={styles.team}
        onPress={() => onPressTeamMembers?.()}
      >
        {shown.map((id) => (
          <TeamAvatar key={id} id={id} />
        ))}
      </Touchable>
    )
  }

  private renderCounts(user: RecordOf<'tolvane_user'>) {
    const { onIconProductPress, onIconThumbUpPress, onIconFollowerPress } = this.props
    if (user.is_anonymous)
      return (
        <View style={styles.tagRow}>
          <MFText
            mfKey="page.item_chat.navbar.tag.unverified_tolvane"
            numberOfLines={1}
            allowFontScaling={false}
            style={[styles.detail, styles.tag]}
          />
        </View>
      )
    return (
      <View style={[styles.line, styles.shrinking]}>
        <Count
          icon={iconListings}
          mfKey="interface.count.listings"
          count={user.selling_count}
          onPress={onIconProductPress}
        />
        <Count
          icon={iconThumbs}
          mfKey="interface.count.thumbs_up"
          count={user.thumbsUpCount}
          onPress={onIconThumbUpPress}
        />
        <Count
          icon={iconFollowers}
          mfKey="interface.count.followers"
          count={user.follower_count}
          onPress={onIconFollowerPress}
        />
      </View>
    )
  }

  override render() {
    const { user, isMe, isShop, onTitlePress, onImagePress } = this.props
    if (!user) return null
    const name = isShop ? shopNameOf(user) : fullNameOf(user)
    return (
      <View style={styles.title}>
        {!this.isSqueezed && (
          <Touchable mfKeyLabel="interface.profile_picture" onPress={() => onImagePress?.()}>
            <Avatar person={user} size={36} />
          </Touchable>
        )}
        <View style={styles.texts}>
          <View style={styles.identity}>
            <View style={styles.line}>
              <Touchable hasText style={styles.shrinking} onPress={() => onTitlePress?.()}>
                <MFText
                  preformatted={name}
                  numberOfLines={1}
                  maxFontSizeMultiplier={1.5}
                  style={styles.name}
                />
              </Touchable>
              <OfficialMark person={user} />
              <View style={styles.badges}>
                <View style={styles.rowStart} />
                <Badges user={user} />
              </View>
            </View>
            {!isMe && (
              <View style={styles.presence}>
                <LiveActiveTime key={user.id} tolvaneUserTypedId={user.id} style={styles.detail} />
              </View>
            )}
          </View>
          {this.renderCounts(user)}
        </View>
        {this.renderTeam()}
      </View>
    )
  }
}

/** Who somebody is, at a glance, for the middle of a navigation bar. */
export const TolvaneUserNavBarTitleView = connector(TitleView)

/** Three lines fit the lowest navigation bar, with air above and below. */
const DETAIL_HEIGHT = 12
const BADGE_SIZE = 12

const styles = StyleSheet.create({
  title: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s, paddingLeft: space.xs },
  // The counts stand beside the name where there is room, and under it otherwise.
  texts: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: space.s,
    paddingVertical: space.xs,
  },
  identity: { flexGrow: 1, flexShrink: 1, flexBasis: 130, minWidth: 0 },
  line: { flexDirection: 'row', alignItems: 'center' },
  // Badges for which the name leaves no room go to a second row, out of sight. The first one follows `rowStart`.
  badges: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    flexShrink: 1e6,
    gap: 3,
    height: BADGE_SIZE,
    overflow: 'hidden',
  },
  rowStart: { height: BADGE_SIZE },
  shrinking: { flexShrink: 1 },
  name: { fontSize: 14, lineHeight: 16, fontWeight: 'bold', color: color.heading },
  presence: { minHeight: DETAIL_HEIGHT },
  detail: { fontSize: 11, lineHeight: DETAIL_HEIGHT, color: color.textMuted },
  tagRow: { width: '100%', flexDirection: 'row' },
  tag: { flexShrink: 1, paddingHorizontal: space.xs, borderRadius: 3, backgroundColor: color.placeholder },
  count: { flexDirection: 'row', alignItems: 'center', gap: 3, paddingRight: space.s },
  team: { flexDirection: 'row', alignItems: 'center', alignSelf: 'stretch', paddingLeft: 10 },
  teamAvatar: { marginLeft: -10, borderWidth: 1, borderColor: color.surface },
})
