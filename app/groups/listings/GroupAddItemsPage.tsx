import { Component } from 'react'
import { NO_ID, type TypedId } from '../../../contract/values'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { sellPageAction } from '../../account/gates/presentSellPage'
import type { ScreenProps } from '../../navigation/screenProps'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { FEED_TYPE_GROUP_ADD_ITEMS } from '../../store/vocabulary/feedTypes'
import { BottomButton } from '../../ui/buttons/BottomButton'
import { Page } from '../../ui/pages/Page'
import { whileBusy } from '../../ui/whileBusy'
import { BusyCover } from '../BusyCover'
import { toggled } from '../selection'
import { groupsAction } from '../state/groupsAction'
import { OwnListingsGrid } from './OwnListingsGrid'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupAddItemsPage: { groupTypedId: TypedId<'group'>; onAddItemsToGroup?(): void }
  }
}

const connector = connectTo((state) => ({ myTypedId: getMyTypedId(state) ?? NO_ID }), {
  groupsAction,
  sellPageAction,
  toastAction,
})

interface State {
  selection: readonly TypedId<'product'>[]
  isPostingItems: boolean
}

class GroupAddItems extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'GroupAddItemsPage'>,
  State
> {
  override state: State = { selection: [], isPostingItems: false }

  private addItemsToGroup = (productTypedIds: readonly TypedId<'product'>[]) =>
    whileBusy(this, 'isPostingItems', async () => {
      const { groupTypedId, groupsAction, toastAction, navigationAction, onAddItemsToGroup } = this.props
      await groupsAction.addItemsToGroup({ groupTypedId, productTypedIds })
      this.setState({ selection: [] })
      toastAction.show({
        mfKey: 'page.group_add_items.toast.added_items',
        mfArgs: { COUNT: productTypedIds.length },
      })
      navigationAction.dismissModal()
      onAddItemsToGroup?.()
    })

  private onPostedNewItem = (productTypedId: TypedId<'product'>) => {
    this.props.navigationAction.dismissModal()
    void runAfterInteractions(() => this.addItemsToGroup([productTypedId]))
  }

  private onPressSell = () =>
    this.props.sellPageAction.presentSellPageWithLocationRequired(
      { onPostedNewItem: this.onPostedNewItem },
      'group_add_items',
    )

  private onPressListing = (id: TypedId<'product'>) =>
    this.setState(({ selection }) => ({ selection: toggled(selection, id) }))

  private onClose = () => {
    if (!this.state.isPostingItems) this.props.navigationAction.dismissModal()
  }

  override render() {
    const { groupTypedId, myTypedId } = this.props
    const { selection, isPostingItems } = this.state
    return (
      <BusyCover isBusy={isPostingItems}>
        <Page mfKeyTitle="page.group_add_items.title" onLeave={this.onClose}>
          <OwnListingsGrid
            feedType={FEED_TYPE_GROUP_ADD_ITEMS}
            instanceKey={myTypedId}
            productInfo={{ ownerTypedId: myTypedId, groupTypedId }}
            mfKeySell="page.group_add_items.button.add_a_new_item"
            selection={selection}
            onPressSell={this.onPressSell}
            onPressListing={this.onPressListing}
          />
          <BottomButton
            mfKey="page.group_add_items.button.add_items"
            mfArgs={{ NUM: selection.length }}
            disabled={selection.length === 0}
            onPress={() => this.addItemsToGroup(selection)}
          />
        </Page>
      </BusyCover>
    )
  }
}

export const GroupAddItemsPage = connector(GroupAddItems)
