import { PureComponent } from 'react'
import { StyleSheet, View } from 'react-native'
import { bandHeight } from '../../feeds/grid/InfoBand'
import { productListAction } from '../../feeds/lists/productListAction'
import { ProductList } from '../../feeds/ProductList'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { inBackground } from '../../store/inBackground'
import { FEED_TYPE_WITH_TEAM } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { space } from '../../ui/theme'
import { showTeamListingTutorial } from '../teams/TeamTutorialDialog'

export const TEAM_LISTINGS = { feedType: FEED_TYPE_WITH_TEAM, instanceKey: 'default' } as const

const PHOTO_HEIGHT = 162

const connector = connectTo((state) => ({ isDismissed: state.productList.teamPlaceHolderIsDismiss }), {
  productListAction,
  actions: { showTeamListingTutorial },
})

class Listings extends PureComponent<ConnectedProps<typeof connector>> {
  override componentDidMount() {
    inBackground(this.props.productListAction.loadTeamPlaceholderIsDismiss)
  }

  private onPressPlaceholder = ({ type }: { type?: 'close' }) => {
    const { actions, productListAction } = this.props
    if (type !== 'close') return actions.showTeamListingTutorial()
    void productListAction.setTeamPlaceholderIsDismiss()
    productListAction.markOneStale(TEAM_LISTINGS)
  }

  override render() {
    return (
      <View style={[styles.strip, { height: PHOTO_HEIGHT + bandHeight() }]}>
        <ProductList
          {...TEAM_LISTINGS}
          src={PAGE_NAMES.GROUP_TAB_PAGE}
          navigationIsActive
          horizontal
          hideSortButton
          placeholderType="team"
          shouldPrependPlaceHolder={!this.props.isDismissed}
          prependPlaceholderEvenEmpty
          shouldAppendPlaceHolder={false}
          shareEventVia="group_team_products"
          onPressPlaceholderCell={this.onPressPlaceholder}
        />
      </View>
    )
  }
}

/** The listings that have a team, behind a cell that explains teams until it is closed. */
export const TeamListingStrip = connector(Listings)

const styles = StyleSheet.create({ strip: { marginLeft: space.xs } })
