import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { fetchAndDeleteBoostShare } from '../data/functions/listingFunctions'
import { ChatProductInfoView } from '../deal/listing/ChatProductInfoView'
import { MFText } from '../i18n/MFText'
import iconChevron from '../img/generated/icon_chevron_right.png'
import picture from '../img/generated/img_boost_prompt.png'
import { push } from '../navigation/navigationAction'
import { whenUndisturbed } from '../prompts/undisturbed'
import { store } from '../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { updateEntities } from '../store/entities/entityActions'
import { getEntity } from '../store/entities/entitySelectors'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { DialogCard } from '../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../ui/theme'
import { BoostButton } from './BoostButton'
import { ProductSharePanel } from './ProductSharePanel'
import { getCanBoostNow, isOnSale } from './productPromotion'

const VIA = 'boost_share_prompt'

interface Props {
  productTypedId: TypedId<'product'>
  interestCount: number
  canBoost: boolean
}

function Prompt({ productTypedId, interestCount, canBoost }: Props) {
  const onPressInterest = () => {
    void TolvaneDialog.dismiss()
    store.dispatch(push(PAGE_NAMES.PRODUCT_INTEREST_PAGE, { productTypedId }))
  }
  return (
    <DialogCard
      mfKeyTitle="dialog.boost_share_prompt.label.title"
      style={styles.card}
      onClose={TolvaneDialog.cancel}
    >
      <ChatProductInfoView productTypedId={productTypedId} />
      {interestCount > 0 && (
        <Touchable hasText style={[styles.row, styles.interest]} onPress={onPressInterest}>
          <MFText
            mfKey="page.product_details.label.interest_with_count"
            mfArgs={{ COUNT: interestCount }}
            style={styles.words}
          />
          <Icon source={iconChevron} />
        </Touchable>
      )}
      {canBoost && (
        <View style={styles.boost}>
          <View style={styles.row}>
            <Icon source={picture} />
            <MFText mfKey="dialog.boost_share_prompt.label.boost.description" style={styles.words} />
          </View>
          <BoostButton
            productTypedId={productTypedId}
            mfKey="dialog.boost_share_prompt.button.boost"
            via={VIA}
          />
        </View>
      )}
      <MFText role="heading" mfKey="dialog.boost_share_prompt.label.share.title" style={styles.heading} />
      <View style={styles.channels}>
        <ProductSharePanel
          hideTitle
          hideBoostButton
          productTypedId={productTypedId}
          shareEventType={VIA}
          shareEventVia={VIA}
        />
      </View>
    </DialogCard>
  )
}

function showPrompt(prompt: RecordOf<'relist_prompt'>) {
  const state = store.getState()
  const product = getEntity(state, 'product', prompt.product.id)
  if (product?.owner.id !== getMyTypedId(state) || !isOnSale(product)) return
  const props = {
    productTypedId: product.id,
    interestCount: prompt.interest_count,
    canBoost: getCanBoostNow(state, product.id),
  }
  TolvaneDialog.show({ renderDialog: () => <Prompt {...props} /> })
}

/** Suggests boosting or sharing a listing that is not selling, when the back end holds such a prompt. */
export const BoostSharePrompt = {
  async show(): Promise<void> {
    if (!isLoggedIn(store.getState())) return
    const { relistPrompts, productPromotions } = await store.dispatch(fetchAndDeleteBoostShare())
    store.dispatch(updateEntities([...relistPrompts, ...productPromotions]))
    const [prompt] = relistPrompts
    if (prompt) await whenUndisturbed(() => showPrompt(prompt))
  },
}

const styles = StyleSheet.create({
  card: { overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  interest: {
    minHeight: TOUCH_TARGET,
    paddingHorizontal: space.m,
    borderRadius: radius.card,
    backgroundColor: color.ground,
  },
  words: { ...typography.small, flex: 1 },
  boost: { gap: space.m, padding: space.m, borderRadius: radius.card, backgroundColor: color.ground },
  heading: { ...typography.body, fontWeight: 'bold', color: color.heading, textAlign: 'center' },
  channels: { marginHorizontal: -space.l, marginBottom: -space.xl },
})
