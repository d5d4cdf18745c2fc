import { StyleSheet, View } from 'react-native'
import addIcon from '../../img/generated/ic_add_profile_badge.png'
import cameraIcon from '../../img/generated/ic_add_profile_image.png'
import changeIcon from '../../img/generated/ic_change_profile_badge.png'
import { push } from '../../navigation/navigationAction'
import { store } from '../../store/currentStore'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { Touchable } from '../../ui/Touchable'
import { color } from '../../ui/theme'
import type { LocalPicture } from '../me/ownPictures'

interface Props {
  photo?: LocalPicture
  size: number
  /** The person has tried to go on without a photo. */
  isMissed: boolean
  etVia: 'create_profile' | 'email_login'
  onOpen?(): void
  onPick(photo: LocalPicture): void
}

/** The round place for a newcomer's photo; a tap lets them take or choose one. */
export function ProfilePhotoButton({ photo, size, isMissed, etVia, onOpen, onPick }: Props) {
  const pick = () => {
    onOpen?.()
    store.dispatch(
      push(PAGE_NAMES.TAKE_PIC_PAGE, {
        backCamera: false,
        circleOverlay: true,
        mfKeyHintText: 'page.camera.label.hint_profile_pic',
        etVia,
        nextPressedCallback: onPick,
      }),
    )
  }
  const round = { width: size, height: size, borderRadius: size / 2 }
  return (
    <Touchable
      mfKeyLabel={`page.create_profile.label.${photo ? 'change' : 'add'}_your_profile_photo`}
      style={round}
      onPress={pick}
    >
      {photo ? (
        <ProfileImage source={{ uri: photo.url }} resizeMode="cover" style={round} />
      ) : (
        <View style={[round, styles.empty, isMissed && styles.missed]}>
          <Icon source={cameraIcon} />
        </View>
      )}
      <Icon source={photo ? changeIcon : addIcon} size={Math.round(size / 3.2)} style={styles.badge} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  empty: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: color.border,
    backgroundColor: color.ground,
  },
  missed: { borderWidth: 3, borderColor: color.danger, backgroundColor: color.brandSoft },
  badge: { position: 'absolute', right: 0, bottom: 0 },
})
