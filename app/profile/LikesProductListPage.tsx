import { Component } from 'react'
import type { TypedId } from '../../contract/values'
import { ProductList, type SectionFacts } from '../feeds/ProductList'
import nothingSaved from '../img/generated/img_nothing_saved.png'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'

declare module '../navigation/routes' {
  interface RouteParams {
    LikesProductListPage: { tolvaneUserTypedId: TypedId<'tolvane_user'> | null }
  }
}

type OwnProps = ScreenProps<'LikesProductListPage'>

const connector = connectTo(
  (state, { tolvaneUserTypedId }: OwnProps) => ({
    name: getEntity(state, 'tolvane_user', tolvaneUserTypedId)?.display_full_name ?? '',
    isMyProfile: tolvaneUserTypedId === getMyTypedId(state),
  }),
  { trackEventAction },
)

class Likes extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override componentDidMount() {
    const { name, isMyProfile, trackEventAction } = this.props
    trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_VISITED_LIKE_TAB_IN_USER_PROFILE, {
      name,
      is_my_profile: isMyProfile,
    })
  }

  private renderSectionFooter = ({ section, empty }: SectionFacts) => {
    const whose = this.props.isMyProfile ? 'mine' : 'others'
    if (section !== 0 || !empty) return null
    return (
      <EmptyState
        picture={nothingSaved}
        mfKeyTitle={`page.likes_product_list.empty.header.${whose}`}
        mfKeyText={`page.likes_product_list.empty.description.${whose}`}
      />
    )
  }

  override render() {
    const { tolvaneUserTypedId, isMyProfile, isScreenActive } = this.props
    return (
      <Page mfKeyTitle="page.likes_product_list.title">
        <ProductList
          feedType="likes"
          instanceKey={tolvaneUserTypedId ?? ''}
          cacheKey={tolvaneUserTypedId}
          productInfo={{ ownerTypedId: tolvaneUserTypedId }}
          navigationIsActive={isScreenActive}
          src={PAGE_NAMES.LIKES_PRODUCT_LIST_PAGE}
          shareEventVia="profile_like_products"
          shouldAppendPlaceHolder={false}
          shouldSaveScrollOffsetY={false}
          refreshingDisabled
          hideControlIfEmpty
          extraData={isMyProfile}
          renderSectionFooter={this.renderSectionFooter}
        />
      </Page>
    )
  }
}

/** The listings that a person has saved. */
export const LikesProductListPage = connector(Likes)
