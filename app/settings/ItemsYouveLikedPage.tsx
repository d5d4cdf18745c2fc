import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { ProductList, type SectionFacts } from '../feeds/ProductList'
import { MFText } from '../i18n/MFText'
import heart from '../img/generated/ic_heart_narrow.png'
import nothingSaved from '../img/generated/img_nothing_saved.png'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { FEED_TYPE_MY_LIKES } from '../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Button } from '../ui/buttons/Button'
import { Page } from '../ui/pages/Page'
import { Icon } from '../ui/pictures/Icon'
import { EmptyState } from '../ui/states/EmptyState'
import { color, space, typography } from '../ui/theme'

const connector = connectTo((state) => ({ ownerTypedId: isLoggedIn(state) ? getMyTypedId(state) : null }))

class ItemsYouveLiked extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'ItemsYouveLikedPage'>
> {
  private onBrowsePress = () => {
    this.props.navigationAction.popToTop()
    this.props.navigationAction.changeTab(PAGE_NAMES.FEED_PAGE)
  }

  private renderSectionFooter = ({ section, empty }: SectionFacts) => {
    if (section !== 0 || !empty) return null
    return (
      <EmptyState picture={nothingSaved} mfKeyTitle="page.my_liked_items.label.no_liked_items">
        <View style={styles.hint}>
          <MFText mfKey="page.my_liked_items.label.tap_" style={styles.hintText} />
          <Icon source={heart} />
          <MFText mfKey="page.my_liked_items.label._to_like_an_item" style={styles.hintText} />
        </View>
        <Button mfKey="page.my_liked_items.label.start_browsing_and_liking" onPress={this.onBrowsePress} />
      </EmptyState>
    )
  }

  override render() {
    const { ownerTypedId, isScreenActive } = this.props
    return (
      <Page mfKeyTitle="page.my_liked_items.title">
        <ProductList
          feedType={FEED_TYPE_MY_LIKES}
          instanceKey="default"
          productInfo={{ ownerTypedId }}
          navigationIsActive={isScreenActive}
          src={PAGE_NAMES.ITEMS_YOUVE_LIKED_PAGE}
          shareEventVia="my_like_products"
          shouldAppendPlaceHolder={false}
          hideControlIfEmpty
          renderSectionFooter={this.renderSectionFooter}
        />
      </Page>
    )
  }
}

/** What I have saved. A tap leads to the listing's chat. */
export const ItemsYouveLikedPage = connector(ItemsYouveLiked)

const styles = StyleSheet.create({
  hint: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: -space.l,
    marginBottom: space.l,
  },
  hintText: { ...typography.body, color: color.textMuted },
})
