import { Component } from 'react'
import type { TypedId } from '../../../contract/values'
import iconClose from '../../img/generated/icon_close.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { showProductSharePanel } from '../../promotion/ProductSharePanel'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { FEED_TYPE_GROUP_MY_LISTINGS } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { BottomButton } from '../../ui/buttons/BottomButton'
import { IconButton } from '../../ui/buttons/IconButton'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { whileBusy } from '../../ui/whileBusy'
import { BusyCover } from '../BusyCover'
import { toggled } from '../selection'
import { groupsAction } from '../state/groupsAction'
import { OwnListingsGrid } from './OwnListingsGrid'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupYourSalePostsPage: { groupTypedId: TypedId<'group'> }
  }
}

const SHARE_ORIGIN = 'group_my_listings_product_list'

const connector = connectTo(null, { groupsAction, toastAction })

interface State {
  /** Set while editing. */
  selection?: readonly TypedId<'product'>[]
  isRemovingItems: boolean
  /** Each new one loads the grid anew. */
  edition: number
}

class GroupYourSalePosts extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'GroupYourSalePostsPage'>,
  State
> {
  override state: State = { isRemovingItems: false, edition: 0 }

  private reload = () => this.setState(({ edition }) => ({ edition: edition + 1 }))

  private stopEditing = () => {
    if (!this.state.isRemovingItems) this.setState({ selection: undefined })
  }

  private onPressRemove = () =>
    whileBusy(this, 'isRemovingItems', async () => {
      const { groupTypedId, groupsAction, toastAction } = this.props
      await groupsAction.removeItemsFromGroup({ groupTypedId, productTypedIds: this.state.selection ?? [] })
      this.setState({ selection: undefined })
      this.reload()
      toastAction.show({ mfKey: 'page.group_your_sale_posts.toast.removed_from_group' })
    })

  private onPressSell = () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.GROUP_ADD_ITEMS_PAGE, {
      groupTypedId: this.props.groupTypedId,
      onAddItemsToGroup: this.reload,
    })

  private onPressListing = (productTypedId: TypedId<'product'>) => {
    const { selection } = this.state
    if (selection) this.setState({ selection: toggled(selection, productTypedId) })
    else this.props.navigationAction.push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId })
  }

  private onPressShare = (productTypedId: TypedId<'product'>) =>
    showProductSharePanel({ productTypedId, shareEventType: SHARE_ORIGIN, shareEventVia: SHARE_ORIGIN })

  override render() {
    const { groupTypedId } = this.props
    const { selection, isRemovingItems, edition } = this.state
    const edit = (
      <NavBarTextButton
        mfKey="page.group_your_sale_posts.nav_bar.right"
        onPress={() => this.setState({ selection: [] })}
      />
    )
    return (
      <BusyCover isBusy={isRemovingItems}>
        <Page
          mfKeyTitle={
            selection ? 'page.group_your_sale_posts.edit.title' : 'page.group_your_sale_posts.title'
          }
          left={
            selection && <IconButton source={iconClose} mfKeyLabel="verb.cancel" onPress={this.stopEditing} />
          }
          right={!selection && edit}
        >
          <OwnListingsGrid
            key={edition}
            feedType={FEED_TYPE_GROUP_MY_LISTINGS}
            instanceKey={groupTypedId}
            productInfo={{ groupTypedId }}
            mfKeySell="page.group_your_sale_posts.buttom.sell_in_group"
            selection={selection}
            onPressSell={this.onPressSell}
            onPressListing={this.onPressListing}
            onPressShare={this.onPressShare}
          />
          {selection && (
            <BottomButton
              mfKey="page.group_your_sale_posts.buttom.remove_from_group"
              disabled={selection.length === 0}
              onPress={this.onPressRemove}
            />
          )}
          {selection && <BackButtonBlock onPress={this.stopEditing} />}
        </Page>
      </BusyCover>
    )
  }
}

export const GroupYourSalePostsPage = connector(GroupYourSalePosts)
