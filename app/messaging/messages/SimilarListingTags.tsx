import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSelector } from 'react-redux'
import type { TypedId } from '../../../contract/values'
import { makeSelectProductKeywords } from '../../deal/listingSelectors'
import { MFText } from '../../i18n/MFText'
import { composeKey, type MessageRef } from '../../i18n/translate'
import { searchForCategory, searchForKeyword } from '../../search/searchAction'
import { type RootState, store } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'

/** A button inside a system message. */
export function Tag({ onPress, ...text }: MessageRef & { onPress(): void }) {
  return (
    <Touchable hasText hitSlop={space.xs} style={styles.tag} onPress={onPress}>
      <MFText {...text} style={styles.text} />
    </Touchable>
  )
}

/** A listing's category and keywords, as ways to look for others like it. */
export function SimilarListingTags({ productTypedId }: { productTypedId: TypedId<'product'> }) {
  const selectKeywords = useMemo(makeSelectProductKeywords, [])
  const { keywords } = useSelector((state: RootState) => selectKeywords(state, { productTypedId }))
  const category = useSelector((state: RootState) =>
    getEntity(state, 'category', getEntity(state, 'product', productTypedId)?.category.id),
  )
  return (
    <View style={styles.tags}>
      {category && (
        <Tag
          mfKey={composeKey(`category.${category.key}`)}
          fallback={category.name}
          onPress={() => store.dispatch(searchForCategory(category.key))}
        />
      )}
      {keywords.map((keyword) => (
        <Tag
          key={keyword}
          preformatted={keyword}
          onPress={() => store.dispatch(searchForKeyword(keyword, 'message_reminder'))}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
  tag: {
    alignSelf: 'flex-start',
    marginTop: space.xs,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.chip,
    backgroundColor: color.brandSoft,
  },
  text: { ...typography.small, color: color.brandText },
})
