import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { MFText } from '../i18n/MFText'
import { fullNameOf } from '../people/names'
import { ProfileImage } from '../ui/pictures/ProfileImage'
import { color, space, typography } from '../ui/theme'

/** The picture and the name in a row of people. */
export function PersonLine({ user }: { user: RecordOf<'tolvane_user'> | null }) {
  return (
    <View style={styles.line}>
      <ProfileImage source={{ uri: user?.profilePic?.url }} style={styles.picture} />
      <MFText preformatted={fullNameOf(user)} numberOfLines={2} style={styles.name} />
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingVertical: space.m,
  },
  picture: { width: 48, height: 48, borderRadius: 24 },
  name: { ...typography.body, flex: 1, color: color.heading },
})
