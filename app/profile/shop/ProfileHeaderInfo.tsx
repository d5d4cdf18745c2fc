import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconAlerts from '../../img/generated/ic_profile_alerts.png'
import iconFollowers from '../../img/generated/ic_profile_followers.png'
import iconFollowing from '../../img/generated/ic_profile_following.png'
import iconWebsite from '../../img/generated/ic_profile_website.png'
import { shopNameOf } from '../../people/names'
import { OfficialMark } from '../../people/OfficialMark'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { CoverCameraButton, PORTRAIT_ROOM, Portrait, ShopCover } from './ShopCover'
import type { ShopColors } from './shopColors'

interface Props {
  user: RecordOf<'tolvane_user'>
  colors: ShopColors
  isMyProfile: boolean
  showSearchAlertButton?: boolean
  showEditMyShopButton?: boolean
  // A control without its callback is only a picture of itself.
  onCameraButtonPress?(): void
  onEditProfileButtonPress?(): void
  onFollowerPress?(): void
  onFollowingPress?(): void
  onProfileImagePress?(): void
  onSearchAlertButtonPress?(): void
  onShareButtonPress?(): void
  onWebsiteUrlPress?(url: string): void
}

interface ControlProps {
  mfKey: MessageKey
  onPress?(): void
}

function CoverButton({ mfKey, onPress }: ControlProps) {
  return (
    <Touchable
      hasText
      hitSlop={{ top: 6, bottom: 6 }}
      disabled={!onPress}
      style={styles.button}
      onPress={() => onPress?.()}
    >
      <MFText mfKey={mfKey} numberOfLines={1} maxFontSizeMultiplier={1.4} style={typography.small} />
    </Touchable>
  )
}

function Count({
  mfKey,
  count = 0,
  icon,
  tone,
  onPress,
}: ControlProps & { count?: number; icon: ImageSourcePropType; tone: string }) {
  const unit = translate(mfKey, { NUM: count })
  return (
    <Touchable
      accessibilityLabel={`${count} ${unit}`}
      disabled={!onPress}
      style={styles.count}
      onPress={() => onPress?.()}
    >
      <View style={styles.line}>
        <Icon source={icon} tintColor={tone} />
        <MFText
          preformatted={String(count)}
          maxFontSizeMultiplier={1.4}
          style={[styles.number, { color: tone }]}
        />
      </View>
      <MFText preformatted={unit} maxFontSizeMultiplier={1.4} style={[typography.caption, { color: tone }]} />
    </Touchable>
  )
}

/** Who a person is, in the colours of their shop. */
export function ProfileHeaderInfo(props: Props) {
  const { user, colors, isMyProfile, showSearchAlertButton = true, showEditMyShopButton = true } = props
  const { introduction, website_url: website } = user
  const coverUrl = user.profileCoverPic?.url
  const textStyle = [typography.small, { color: colors.text }]
  return (
    <View style={{ backgroundColor: colors.background }}>
      <ShopCover url={coverUrl}>
        {isMyProfile && !coverUrl && (
          <CoverCameraButton
            mfKey="page.profile.label.upload_cover_photo"
            onPress={props.onCameraButtonPress}
          />
        )}
        <View style={styles.buttons}>
          <CoverButton mfKey="adjective.share" onPress={props.onShareButtonPress} />
          {isMyProfile && showEditMyShopButton && (
            <CoverButton mfKey="page.profile.label.edit_my_shop" onPress={props.onEditProfileButtonPress} />
          )}
        </View>
      </ShopCover>
      <View style={styles.counts}>
        <Count
          mfKey="unit.follower"
          icon={iconFollowers}
          count={user.follower_count}
          tone={colors.text}
          onPress={props.onFollowerPress}
        />
        <Count
          mfKey="page.profile.label.following"
          icon={iconFollowing}
          count={user.following_count}
          tone={colors.text}
          onPress={props.onFollowingPress}
        />
        {isMyProfile && showSearchAlertButton && (
          <Count
            mfKey="page.profile.label.search_alerts"
            icon={iconAlerts}
            count={user.search_alert_count}
            tone={colors.text}
            onPress={props.onSearchAlertButtonPress}
          />
        )}
      </View>
      <View style={styles.texts}>
        <View style={styles.line}>
          <MFText
            preformatted={shopNameOf(user)}
            style={[typography.title, styles.name, { color: colors.shop_name }]}
          />
          <OfficialMark person={user} />
        </View>
        {introduction ? <MFText preformatted={introduction} style={textStyle} /> : null}
        {website ? (
          <Touchable
            hasText
            role="link"
            hitSlop={space.m}
            disabled={!props.onWebsiteUrlPress}
            style={[styles.line, styles.website]}
            onPress={() => props.onWebsiteUrlPress?.(website)}
          >
            <Icon source={iconWebsite} tintColor={colors.text} />
            <MFText
              preformatted={website.replace(/^https?:\/\//, '')}
              numberOfLines={1}
              style={[textStyle, styles.address]}
            />
          </Touchable>
        ) : null}
      </View>
      <Portrait
        url={user.profilePic?.url}
        mfKeyLabel="interface.profile_picture"
        onPress={props.onProfileImagePress}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  buttons: {
    position: 'absolute',
    left: PORTRAIT_ROOM,
    right: space.m,
    bottom: space.s,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: space.xs,
    pointerEvents: 'box-none',
  },
  button: {
    justifyContent: 'center',
    height: 32,
    paddingHorizontal: space.s,
    borderRadius: radius.control,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
  counts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    marginLeft: PORTRAIT_ROOM,
    paddingTop: space.xs,
    paddingRight: space.xs,
  },
  count: {
    minHeight: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  number: { ...typography.body, fontWeight: 'bold' },
  texts: { gap: space.xs, paddingHorizontal: space.l, paddingBottom: space.l },
  name: { flexShrink: 1 },
  website: { alignSelf: 'flex-start', maxWidth: '100%' },
  address: { flexShrink: 1, textDecorationLine: 'underline' },
})
