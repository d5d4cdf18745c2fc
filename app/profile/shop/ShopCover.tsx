import type { ReactNode } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import iconCamera from '../../img/generated/ic_profile_camera.png'
import defaultCover from '../../img/generated/img_default_cover.png'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'

const COVER_HEIGHT = 167
const PICTURE_SIZE = 77
const PICTURE_BORDER = 3
/** How far from the left edge the things beside the profile picture begin. */
export const PORTRAIT_ROOM = space.m + PICTURE_SIZE

/** How far the profile picture reaches below the cover. */
export const PICTURE_OVERHANG = PICTURE_SIZE / 2

/** The cover picture or the default one, with what lies on it in its middle. */
export function ShopCover({ url, children }: { url: string | undefined; children?: ReactNode }) {
  return (
    <View style={styles.cover}>
      {url ? (
        <CustomImage source={{ uri: url }} resizeMode="cover" style={styles.coverPicture} />
      ) : (
        <Image aria-hidden source={defaultCover} resizeMode="cover" style={styles.coverPicture} />
      )}
      {children}
    </View>
  )
}

export function CoverCameraButton({ mfKey, onPress }: { mfKey: MessageKey; onPress?(): void }) {
  return (
    <Touchable
      hasText
      hitSlop={space.xs}
      disabled={!onPress}
      style={styles.camera}
      onPress={() => onPress?.()}
    >
      <Icon source={iconCamera} />
      <MFText mfKey={mfKey} style={styles.cameraText} />
    </Touchable>
  )
}

interface PortraitProps {
  url: string | undefined
  mfKeyLabel: MessageKey
  /** Shows that a press takes a new picture. */
  hasCamera?: boolean
  onPress?(): void
}

/** The profile picture, over the lower left edge of a cover that begins at the top of the same parent. */
export function Portrait({ url, mfKeyLabel, hasCamera, onPress }: PortraitProps) {
  return (
    <Touchable mfKeyLabel={mfKeyLabel} disabled={!onPress} style={styles.frame} onPress={() => onPress?.()}>
      <ProfileImage source={{ uri: url }} resizeMode="cover" style={styles.picture} />
      {hasCamera && (
        <View style={styles.badge}>
          <Icon source={iconCamera} size={14} />
        </View>
      )}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  cover: {
    height: COVER_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.placeholder,
  },
  coverPicture: { position: 'absolute', width: '100%', height: COVER_HEIGHT },
  camera: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    marginHorizontal: space.l,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderRadius: radius.chip + 2,
    borderWidth: 1,
    borderColor: color.surface,
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
  },
  cameraText: { ...typography.small, flexShrink: 1, color: color.onBrand, fontWeight: 'bold' },
  frame: {
    position: 'absolute',
    left: space.m,
    top: COVER_HEIGHT - PICTURE_OVERHANG,
    padding: PICTURE_BORDER,
    borderRadius: PICTURE_SIZE / 2,
    backgroundColor: color.surface,
  },
  picture: {
    width: PICTURE_SIZE - 2 * PICTURE_BORDER,
    height: PICTURE_SIZE - 2 * PICTURE_BORDER,
    borderRadius: PICTURE_SIZE / 2,
    overflow: 'hidden',
  },
  badge: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    padding: 5,
    borderRadius: 14,
    borderWidth: 2,
    borderColor: color.surface,
    backgroundColor: color.text,
  },
})
