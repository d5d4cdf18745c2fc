import { StyleSheet } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { MFText } from '../i18n/MFText'
import { color, space } from '../ui/theme'

/** Beside the name of the one true support. A name has no ground of its own, so none can look like it. */
export function OfficialMark({ person }: { person: RecordOf<'tolvane_user'> | null | undefined }) {
  if (!person?.is_official) return null
  return <MFText mfKey="interface.official" allowFontScaling={false} style={styles.mark} />
}

const styles = StyleSheet.create({
  mark: {
    flexShrink: 0,
    marginLeft: space.xs,
    paddingHorizontal: space.xs,
    borderRadius: 3,
    fontSize: 10,
    lineHeight: 14,
    fontWeight: 'bold',
    color: color.onBrand,
    backgroundColor: color.brandText,
  },
})
