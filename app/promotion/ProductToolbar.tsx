import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { requireAuth } from '../account/gates/authGate'
import { likeProduct, unlikeProduct } from '../deal/likes'
import { MFText } from '../i18n/MFText'
import iconLike from '../img/generated/ic_cell_like.png'
import iconLiked from '../img/generated/ic_cell_liked.png'
import iconShare from '../img/generated/ic_cell_share.png'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, getMyTypelessId } from '../store/currentUser'
import { getEntity, getIsProductLikedByMe } from '../store/entities/entitySelectors'
import { IconButton } from '../ui/buttons/IconButton'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'
import { showProductSharePanel } from './ProductSharePanel'
import { getCanBoostNow, getRunningPromotion } from './productPromotion'
import { productPromotionAction } from './productPromotionAction'

interface OwnProps {
  productTypedId: TypedId<'product'>
  /** Where a like came from, for analytics. */
  via: string
  shareEventVia?: string
}

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => {
    const product = getEntity(state, 'product', productTypedId)
    return {
      name: product?.name,
      isMine: product?.owner.id === getMyTypedId(state),
      canBoost: getCanBoostNow(state, productTypedId),
      promotion: getRunningPromotion(state, productTypedId),
      isLiked: getIsProductLikedByMe(state, { productTypedId, privUserTypelessId: getMyTypelessId(state) }),
    }
  },
  {
    productAndChatAction: { likeProduct, unlikeProduct },
    authAction: { requireAuth },
    productPromotionAction,
  },
)

class Toolbar extends Component<OwnProps & ConnectedProps<typeof connector>> {
  private onShare = () => {
    const { productTypedId, shareEventVia } = this.props
    showProductSharePanel({ productTypedId, shareEventType: 'product_list', shareEventVia })
  }

  private onLike = () => {
    const { productTypedId, via, isLiked, authAction, productAndChatAction } = this.props
    authAction.requireAuth({ via: 'productlist:like' }, () =>
      isLiked
        ? productAndChatAction.unlikeProduct({ productTypedId })
        : productAndChatAction.likeProduct({ productTypedId, etAttributes: { via } }),
    )
  }

  private onBoost = () => {
    const { productTypedId, via, promotion, productPromotionAction } = this.props
    return promotion
      ? productPromotionAction.showBoostPlanDetails(promotion.id)
      : productPromotionAction.showPromoteProductDialog({ productTypedId, via })
  }

  override render() {
    const { name, isMine, isLiked, canBoost, promotion } = this.props
    return (
      <View style={styles.bar}>
        <IconButton source={iconShare} mfKeyLabel="verb.share" onPress={this.onShare} />
        {isMine && (canBoost || promotion) && (
          <Touchable hasText hitSlop={space.s} style={styles.boost} onPress={this.onBoost}>
            <MFText
              mfKey={`view.product_toolbar.${promotion ? 'boosted' : 'boost'}`}
              maxFontSizeMultiplier={1.4}
              style={styles.boostText}
            />
          </Touchable>
        )}
        {!isMine && (
          <IconButton
            role="checkbox"
            aria-checked={isLiked}
            source={isLiked ? iconLiked : iconLike}
            mfKeyLabel="view.productlist.cell.save"
            mfArgsLabel={{ NAME: name }}
            onPress={this.onLike}
          />
        )}
      </View>
    )
  }
}

/** Lies over the top of a listing's picture: share, and like or boost. */
export const ProductToolbar = connector(Toolbar)

const styles = StyleSheet.create({
  boost: {
    marginRight: space.s,
    paddingHorizontal: space.m,
    paddingVertical: 5,
    borderRadius: radius.chip,
    backgroundColor: color.surface,
  },
  boostText: { ...typography.small, fontWeight: 'bold', color: color.brandText },
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
})
