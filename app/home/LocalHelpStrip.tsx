import { PureComponent } from 'react'
import { ImageBackground, PixelRatio, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { deviceInfo } from '../../device/phone/platform'
import { lineHeight } from '../feeds/grid/InfoBand'
import { MutualAidList } from '../feeds/mutualAid/MutualAidList'
import { goToMutualAid } from '../feeds/mutualAid/mutualAidsAction'
import type { SectionFacts } from '../feeds/ProductList'
import { MFText } from '../i18n/MFText'
import pictureGround from '../img/generated/offer_help-background.png'
import pictureHeart from '../img/generated/offer_help-heart.png'
import { push } from '../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'

/** A square picture above a line of text. Both grow with the phone's font size, or the texts would have no room. */
function tileSize() {
  const width = 120 * Math.max(1, PixelRatio.getFontScale())
  return { width, height: width + lineHeight() }
}

const POSTS = 20

interface OwnProps {
  navigationIsActive: boolean
  /** The strip loads again whenever this changes. */
  refreshCount: number
}

const connector = connectTo((state) => ({ myTypedId: getMyTypedId(state) }), {
  actions: { goToMutualAid, push, tagEvent },
})

type Props = OwnProps & ConnectedProps<typeof connector>

class Strip extends PureComponent<Props> {
  private isMine(postTypedId?: TypedId<'product'>) {
    const post = getEntity(store.getState(), 'product', postTypedId)
    return post !== null && post.owner.id === this.props.myTypedId
  }

  private onSeeAll = () => this.props.actions.push(PAGE_NAMES.MUTUAL_AIDS_FEED_PAGE)

  private onOfferHelp = () => {
    const { actions } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_TAP_OFFER_HELP_IN_MAIN_FEED)
    return actions.goToMutualAid()
  }

  /** Asks people who have no post yet to offer help. The server puts my own post first. */
  private renderOfferTile = ({ section, productTypedIds: [first] }: SectionFacts) =>
    section === 0 &&
    !this.isMine(first) && (
      <Touchable hasText style={styles.tile} onPress={this.onOfferHelp}>
        <ImageBackground source={pictureGround} style={[styles.tileGround, tileSize()]}>
          <Icon source={pictureHeart} size={48} />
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
        <MFText
          mfKey="page.feed.landing.mutual_aids.description"
          numberOfLines={deviceInfo.isSmallScreen ? 1 : undefined}
          style={styles.description}
        />
        <View style={[styles.posts, { height: tileSize().height }]}>
          <MutualAidList
            instanceKey="feed"
            navigationIsActive={this.props.navigationIsActive}
            refreshCount={this.props.refreshCount}
            horizontal
            limit={POSTS}
            maxLimit={POSTS}
            renderSectionHeader={this.renderOfferTile}
            shareEventVia="mutual_aids"
            tapEvent={TRACKING_EVENTS.EVENT_TAP_MUTUAL_AID_IN_MAIN_FEED}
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
  posts: { marginTop: space.xs },
  tile: { borderRadius: radius.control, overflow: 'hidden' },
  tileGround: { alignItems: 'center', justifyContent: 'center', gap: space.m },
  tileText: { ...typography.small, fontWeight: 'bold' },
})
