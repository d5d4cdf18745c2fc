import { StyleSheet } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { MFText } from '../i18n/MFText'
import { color, space } from '../ui/theme'

/** Marks the one true support, beside its name. No name can imitate the mark, since names have no coloured ground. */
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
