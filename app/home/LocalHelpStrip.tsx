import { createRef, PureComponent } from 'react'
import { ImageBackground, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { requireAuth } from '../account/gates/authGate'
import { ProductList, type ProductListHandle, type SectionFacts } from '../feeds/ProductList'
import { MFText } from '../i18n/MFText'
import pictureGround from '../img/generated/offer_help-background.png'
import pictureHeart from '../img/generated/offer_help-heart.png'
import { presentModal, push } from '../navigation/navigationAction'
import { shareAction } from '../sharing/shareAction'
import type { ShareChannel } from '../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getMe, getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'

const HEIGHT = 184
const POSTS = 20
const NO_CHAT: ShareChannel[] = ['direct_chat']

interface OwnProps {
  navigationIsActive: boolean
  /** The strip loads again whenever this changes. */
  refreshCount: number
}

const connector = connectTo(
  (state) => ({
    myTypedId: getMyTypedId(state),
    myName: getMe(state)?.displayFullName,
    myMutualAid: state.mutualAids.myMutualAid,
  }),
  { shareAction, actions: { push, presentModal, requireAuth, tagEvent } },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Strip extends PureComponent<Props> {
  private readonly list = createRef<ProductListHandle>()

  override componentDidUpdate(before: Props) {
    const reasons = ['refreshCount', 'myName', 'myMutualAid'] as const
    if (reasons.some((name) => this.props[name] !== before[name])) {
      this.list.current?.reload({ refreshNoMatterWhat: true })
    }
  }

  private isMine = (post: RecordOf<'product'> | null) => post?.owner.id === this.props.myTypedId

  private onSeeAll = () => this.props.actions.push(PAGE_NAMES.MUTUAL_AIDS_FEED_PAGE)

  private onOfferHelp = () => {
    const { actions } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_TAP_OFFER_HELP_IN_MAIN_FEED)
    actions.requireAuth({ via: 'mutual_aid', dialog: { fromMutualAid: true } }, () =>
      actions.presentModal(PAGE_NAMES.FEED_EDIT_MUTUAL_AIDS_PAGE),
    )
  }

  private onPressPost = () => {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_TAP_MUTUAL_AID_IN_MAIN_FEED)
    this.onSeeAll()
  }

  private onShare = (post: RecordOf<'product'>) => {
    const { EVENT_SHARE_MY_MUTUAL_AID, EVENT_SHARE_OTHERS_MUTUAL_AID } = TRACKING_EVENTS
    this.props.actions.tagEvent(this.isMine(post) ? EVENT_SHARE_MY_MUTUAL_AID : EVENT_SHARE_OTHERS_MUTUAL_AID)
  }

  /** The server puts my own post first; who has one need not be asked. */
  private renderOfferTile = ({ section, productTypedIds: [first] }: SectionFacts) =>
    section === 0 &&
    !this.isMine(getEntity(store.getState(), 'product', first)) && (
      <Touchable hasText style={styles.tile} onPress={this.onOfferHelp}>
        <ImageBackground source={pictureGround} style={styles.tileGround}>
          <Icon source={pictureHeart} />
          <MFText mfKey="page.feed.landing.mutual_aids.offer_help" style={styles.tileText} />
        </ImageBackground>
      </Touchable>
    )

  override render() {
    return (
      <View style={styles.strip}>
        <View style={styles.titleRow}>
          <MFText role="heading" mfKey="page.feed.landing.mutual_aids.title" style={styles.title} />
          <Touchable hasText hitSlop={space.m} onPress={this.onSeeAll}>
            <MFText mfKey="page.feed.landing.mutual_aids.see_all" style={styles.seeAll} />
          </Touchable>
        </View>
        <MFText mfKey="page.feed.landing.mutual_aids.description" style={styles.description} />
        <View style={styles.posts}>
          <ProductList
            listRef={this.list}
            feedType="mutual-aids"
            instanceKey="feed"
            src={PAGE_NAMES.FEED_PAGE}
            navigationIsActive={this.props.navigationIsActive}
            horizontal
            hideSortButton
            shouldHideBoostButton
            shouldAppendPlaceHolder={false}
            limit={POSTS}
            maxLimit={POSTS}
            renderSectionHeader={this.renderOfferTile}
            onPressProductDetail={this.onPressPost}
            shareEventVia="mutual_aids"
            excludeShareChannels={NO_CHAT}
            onShareProduct={this.props.shareAction.shareMutualAid}
            onPressShare={this.onShare}
          />
        </View>
      </View>
    )
  }
}

/** Neighbours who offer help, in one row above the home feed. */
export const LocalHelpStrip = connector(Strip)

const styles = StyleSheet.create({
  strip: { gap: space.xs, paddingTop: space.m, backgroundColor: color.surface },
  titleRow: { flexDirection: 'row', justifyContent: 'space-between', paddingHorizontal: space.l },
  title: { ...typography.small, fontWeight: 'bold', color: color.heading },
  seeAll: { ...typography.small, color: color.brandText },
  description: { ...typography.caption, paddingHorizontal: space.l },
  posts: { height: HEIGHT, marginTop: space.xs },
  tile: { width: 160, height: HEIGHT, borderRadius: radius.control, overflow: 'hidden' },
  tileGround: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.m },
  tileText: { ...typography.body, fontWeight: 'bold' },
})
