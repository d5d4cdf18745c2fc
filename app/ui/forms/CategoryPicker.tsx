import { type LayoutChangeEvent, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { composeKey, translate } from '../../i18n/translate'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getCategories } from '../../store/entities/entitySelectors'
import { Chip } from '../buttons/Chip'
import { color } from '../theme'

const connector = connectTo((state) => ({ categories: getCategories(state) }))

interface Props extends ConnectedProps<typeof connector> {
  selectedCategoryTypedId: string | null | undefined
  onCategoryPress: (categoryTypedId: string) => void
  style?: StyleProp<ViewStyle>
  onLayout?: (event: LayoutChangeEvent) => void
}

function CategoryChips({ categories, selectedCategoryTypedId, onCategoryPress, style, onLayout }: Props) {
  return (
    <View
      role="radiogroup"
      aria-label={translate('view.productlist.floating_button.category')}
      style={[styles.picker, style]}
      onLayout={onLayout}
    >
      {categories.map(({ id, key, name }) => (
        <Chip
          key={id}
          mfKey={composeKey(`category.${key}`)}
          fallback={name}
          selected={id === selectedCategoryTypedId}
          onPress={() => onCategoryPress(id)}
        />
      ))}
    </View>
  )
}

export const CategoryPicker = connector(CategoryChips)

const styles = StyleSheet.create({
  picker: { flexDirection: 'row', flexWrap: 'wrap', backgroundColor: color.surface },
})
