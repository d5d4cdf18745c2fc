import { StyleSheet } from 'react-native'
import { color, radius, space, typography } from '../../ui/theme'

/** What the cells of a chat have in common. */
export const cellStyles = StyleSheet.create({
  sheet: {
    borderRadius: radius.card,
    backgroundColor: color.surface,
    boxShadow: '0 1px 1px rgba(0, 0, 0, 0.12)',
  },
  /** A quiet line in the middle. */
  notice: {
    alignSelf: 'center',
    alignItems: 'center',
    maxWidth: '86%',
    marginTop: space.xs,
    marginBottom: space.s,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    borderRadius: radius.card,
    backgroundColor: '#EFECEA',
  },
  noticeText: { ...typography.caption, color: color.text, textAlign: 'center' },
  link: { textDecorationLine: 'underline' },
})
