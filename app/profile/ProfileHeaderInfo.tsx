import { Image, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { MFText } from '../i18n/MFText'
import defaultCover from '../img/generated/img_default_cover.png'
import { CustomImage } from '../ui/pictures/CustomImage'
import { ProfileImage } from '../ui/pictures/ProfileImage'
import { Touchable } from '../ui/Touchable'
import { color, space, typography } from '../ui/theme'

const COVER_HEIGHT = 167
const PICTURE_SIZE = 77
const PICTURE_BORDER = 3

interface Props {
  user: RecordOf<'tolvane_user'>
  onProfileImagePress(): void
  onWebsiteUrlPress(url: string): void
}

/** Who a person is, in the colours of their shop. */
export function ProfileHeaderInfo({ user, onProfileImagePress, onWebsiteUrlPress }: Props) {
  const { introduction, website_url: website, theme } = user
  const coverUrl = user.profileCoverPic?.url
  return (
    <View style={[styles.header, { backgroundColor: theme?.background ?? color.surface }]}>
      {coverUrl ? (
        <CustomImage source={{ uri: coverUrl }} resizeMode="cover" style={styles.cover} />
      ) : (
        <Image aria-hidden source={defaultCover} resizeMode="cover" style={styles.cover} />
      )}
      <View style={styles.info}>
        <Touchable
          mfKeyLabel="interface.profile_picture"
          style={styles.frame}
          onPress={() => onProfileImagePress()}
        >
          <ProfileImage source={{ uri: user.profilePic?.url }} style={styles.picture} />
        </Touchable>
        <MFText
          preformatted={user.displayFullName}
          style={[typography.title, { color: theme?.shop_name ?? color.heading }]}
        />
        {introduction ? (
          <MFText
            preformatted={introduction}
            style={[typography.small, { color: theme?.text ?? color.textMuted }]}
          />
        ) : null}
        {website ? (
          <Touchable hasText role="link" hitSlop={space.m} onPress={() => onWebsiteUrlPress(website)}>
            <MFText
              preformatted={website.replace(/^https?:\/\//, '')}
              style={[styles.website, { color: theme?.text ?? color.brandText }]}
            />
          </Touchable>
        ) : null}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  header: { marginBottom: space.xs, borderBottomWidth: 1, borderColor: color.hairline },
  cover: { width: '100%', height: COVER_HEIGHT, backgroundColor: color.placeholder },
  info: { alignItems: 'flex-start', gap: space.xs, paddingHorizontal: space.l, paddingBottom: space.l },
  frame: {
    marginTop: -PICTURE_SIZE / 2,
    marginLeft: -space.xs,
    padding: PICTURE_BORDER,
    borderRadius: PICTURE_SIZE / 2,
    backgroundColor: color.surface,
  },
  picture: {
    width: PICTURE_SIZE - 2 * PICTURE_BORDER,
    height: PICTURE_SIZE - 2 * PICTURE_BORDER,
    borderRadius: PICTURE_SIZE / 2,
  },
  website: { ...typography.small, textDecorationLine: 'underline' },
})
