import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MaybeTypedId, TypedId } from '../../../contract/values'
import { composeKey, translate } from '../../i18n/translate'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getCategories } from '../../store/entities/entitySelectors'
import { Chip } from '../buttons/Chip'
import { color } from '../theme'

const connector = connectTo((state) => ({ categories: getCategories(state) }))

interface Props extends ConnectedProps<typeof connector> {
  selectedCategoryTypedId: MaybeTypedId<'category'>
  onCategoryPress: (categoryTypedId: TypedId<'category'>) => void
}

/** Once a category is chosen, the others fold into it. */
function CategoryChips({ categories, selectedCategoryTypedId, onCategoryPress }: Props) {
  const [isOpen, setIsOpen] = useState(false)
  const isFolded = !isOpen && categories.some(({ id }) => id === selectedCategoryTypedId)
  const onPress = (id: TypedId<'category'>) => {
    setIsOpen(isFolded)
    if (!isFolded) onCategoryPress(id)
  }
  const shown = isFolded ? categories.filter(({ id }) => id === selectedCategoryTypedId) : categories
  return (
    <View
      role="radiogroup"
      aria-label={translate('view.productlist.floating_button.category')}
      style={[styles.picker, !isFolded && styles.open]}
    >
      {shown.map(({ id, key, name }) => (
        <Chip
          key={id}
          mfKey={composeKey(`category.${key}`)}
          fallback={name}
          selected={id === selectedCategoryTypedId}
          isFolded={isFolded}
          onPress={() => onPress(id)}
        />
      ))}
    </View>
  )
}

export const CategoryPicker = connector(CategoryChips)

const styles = StyleSheet.create({
  picker: { flexDirection: 'row', flexWrap: 'wrap', backgroundColor: color.surface },
  open: { width: '100%' },
})
