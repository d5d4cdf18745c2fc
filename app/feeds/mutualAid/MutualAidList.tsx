import { createRef, PureComponent } from 'react'
import type { RecordOf } from '../../../contract/records'
import { shareAction } from '../../sharing/shareAction'
import type { ShareChannel } from '../../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe, getMyTypedId } from '../../store/currentUser'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_MUTUAL_AIDS } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import type { TapDetails } from '../cellAction'
import { ProductList, type ProductListHandle, type ProductListProps } from '../ProductList'
import { goToMutualAid } from './mutualAidsAction'

/** A post is no listing, so it cannot be sent in a chat. */
export const CHANNELS_WITHOUT_POSTS: ShareChannel[] = ['direct_chat']

interface OwnProps extends Omit<ProductListProps, 'feedType' | 'src'> {
  /** Reported at a tap on a cell. */
  tapEvent: string
  /** The list loads again whenever this changes. */
  refreshCount?: number
}

const connector = connectTo(
  (state) => ({
    myTypedId: getMyTypedId(state),
    myName: getMe(state)?.displayFullName,
    myMutualAid: state.mutualAids.myMutualAid,
  }),
  { actions: { goToMutualAid, tagEvent, shareMutualAid: shareAction.shareMutualAid } },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Posts extends PureComponent<Props> {
  private readonly list = createRef<ProductListHandle>()

  override componentDidUpdate(before: Props) {
    // After a login or logout the list reloads by itself, once it is on show: by then there is a session again.
    if (this.props.myTypedId !== before.myTypedId) return
    const reasons = ['refreshCount', 'myName', 'myMutualAid'] as const
    if (reasons.some((name) => this.props[name] !== before[name])) {
      this.list.current?.reload({ refreshNoMatterWhat: true })
    }
  }

  private onPress = (post: RecordOf<'product'> | null, details: TapDetails) => {
    const { actions, tapEvent } = this.props
    actions.tagEvent(tapEvent)
    return actions.goToMutualAid(post?._id, details)
  }

  private onShare = (post: RecordOf<'product'>) => {
    const whose = post.owner.id === this.props.myTypedId ? 'MY' : 'OTHERS'
    this.props.actions.tagEvent(TRACKING_EVENTS[`EVENT_SHARE_${whose}_MUTUAL_AID`])
  }

  override render() {
    const { tapEvent, refreshCount, myTypedId, myName, myMutualAid, actions, ...list } = this.props
    return (
      <ProductList
        {...list}
        listRef={this.list}
        feedType={FEED_TYPE_MUTUAL_AIDS}
        src={PAGE_NAMES.FEED_PAGE}
        hideSortButton
        shouldHideBoostButton
        shouldAppendPlaceHolder={false}
        excludeShareChannels={CHANNELS_WITHOUT_POSTS}
        onPressProductDetail={this.onPress}
        onPressShare={this.onShare}
        onShareProduct={actions.shareMutualAid}
      />
    )
  }
}

/** The offers of help nearby, as a grid or in one row. */
export const MutualAidList = connector(Posts)
