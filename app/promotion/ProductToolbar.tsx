import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { requireAuth } from '../account/gates/authGate'
import { likeProduct, unlikeProduct } from '../deal/likes'
import iconLike from '../img/generated/ic_cell_like.png'
import iconLiked from '../img/generated/ic_cell_liked.png'
import iconShare from '../img/generated/ic_cell_share.png'
import { showProductSharePanel } from '../sharing/ProductSharePanel'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, getMyTypelessId } from '../store/currentUser'
import { getEntity, getIsProductLikedByMe } from '../store/entities/entitySelectors'
import { IconButton } from '../ui/buttons/IconButton'

interface OwnProps {
  productTypedId: string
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
      isLiked: getIsProductLikedByMe(state, { productTypedId, privUserTypelessId: getMyTypelessId(state) }),
    }
  },
  { productAndChatAction: { likeProduct, unlikeProduct }, authAction: { requireAuth } },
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

  override render() {
    const { name, isMine, isLiked } = this.props
    return (
      <View style={styles.bar}>
        <IconButton source={iconShare} mfKeyLabel="verb.share" onPress={this.onShare} />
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
  bar: { position: 'absolute', top: 0, left: 0, right: 0, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', pointerEvents: 'box-none' },
})
