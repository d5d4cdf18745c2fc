import { Component } from 'react'
import { SectionList, StyleSheet, View } from 'react-native'
import { toLatLng } from '../../contract/values'
import { Keyboard } from '../../device/screen/keyboard'
import { requireAuth } from '../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../account/gates/presentSellPage'
import type { PickedLocation } from '../feeds/place/LocationPicker'
import { MFText } from '../i18n/MFText'
import picture from '../img/generated/img_state_no_results.png'
import { navigationAction } from '../navigation/navigationAction'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import { actionSheetAction } from '../store/alerts/actionSheetAction'
import { alertAction } from '../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMe } from '../store/currentUser'
import { inBackground } from '../store/inBackground'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { SkeletonRows } from '../ui/states/Skeleton'
import { color, space, typography } from '../ui/theme'
import { type AlertRow, getAlertRows, shareContentOf } from './alerts/alertRows'
import { SearchAlertRow, titleOfRow } from './alerts/SearchAlertRow'
import { searchAlertAction } from './alerts/searchAlertAction'
import { searchAction } from './searchAction'
import { COLUMN_WIDTH, HaveOneBadge, TrendingSearchRow } from './TrendingSearchRow'

interface OwnProps {
  onOpenAlert(row: AlertRow): void
  onOpenTrend(phrase: string): void
}

const connector = connectTo(
  (state) => ({
    alertRows: getAlertRows(state),
    hasAlerts: Boolean(getMe(state)?.search_alert_count),
    trendingSearches: state.feed.trendingSearches,
    unit: state.app.distanceUnit,
  }),
  {
    actionSheetAction,
    alertAction,
    navigationAction,
    searchAction,
    searchAlertAction,
    shareAction,
    actions: { requireAuth, presentSellPageWithLocationRequired },
  },
)

type Props = OwnProps & ConnectedProps<typeof connector>
type Row = AlertRow | Props['trendingSearches'][number]
type Section = { key: 'my_alerts' | 'trending_searches'; data: readonly Row[] }

interface State {
  /** How the loading of the first page stands. */
  status: 'loading' | 'loaded' | 'failed'
}

const RowLine = () => <View style={styles.line} />

const renderHeader = ({ section: { key } }: { section: Section }) => (
  <View style={styles.header}>
    <MFText
      role="heading"
      mfKey={`page.search_item.section.${key}`}
      style={[styles.heading, key === 'trending_searches' && styles.besideBadge]}
    />
    {key === 'trending_searches' && <HaveOneBadge />}
  </View>
)

class Lists extends Component<Props, State> {
  override state: State = { status: 'loading' }

  override componentDidMount() {
    this.load()
  }

  private load = () => {
    this.setState({ status: 'loading' })
    this.props.searchAction.fetchSearchAlertsOrTrendingSearches(true).then(
      () => this.setState({ status: 'loaded' }),
      () => this.setState({ status: 'failed' }),
    )
  }

  private onEndReached = () =>
    inBackground(() => this.props.searchAction.fetchSearchAlertsOrTrendingSearches(false))

  private onMove({ alert }: AlertRow) {
    const { navigationAction, searchAlertAction } = this.props
    navigationAction.presentModal(PAGE_NAMES.SET_LOCATION_PAGE, {
      initialLocation: alert.geo_location && toLatLng(alert.geo_location),
      initialSelectedRadiusInMeter: alert.geo_distance,
      onPressSetBrowsingLocationButton({ location, radiusInMeter }: PickedLocation) {
        const move = { ...location, radiusInMeter, searchAlertTypelessId: alert._id }
        navigationAction.dismissModal()
        return searchAlertAction.updateSearchAlertGeoAndRadius(move)
      },
    })
  }

  private onShare(row: AlertRow) {
    showSharePanel({
      onShare: (channel) => this.props.shareAction.shareUrl({ channel, ...shareContentOf(row) }),
    })
  }

  private onRemove({ alert }: AlertRow) {
    const remove = () =>
      this.props.searchAlertAction.removeSearchAlert({
        searchAlertTypedId: alert.id,
        etEventName: TRACKING_EVENTS.EVENT_DELETED_SEARCH_ALERT,
        etEventPayload: { via: alert.geo_radius_type },
      })
    this.props.alertAction.two({
      mfKeyTitle: 'page.search_item.action_sheet.remove_this_alert',
      positive: { mfKey: 'verb.remove', style: 'destructive', callback: remove },
      negative: { mfKey: 'verb.cancel', style: 'cancel' },
    })
  }

  private onPressMenu(row: AlertRow) {
    Keyboard.dismiss()
    this.props.actionSheetAction.show({
      preformattedTitle: titleOfRow(row),
      items: [
        { mfKey: 'page.search_item.action_sheet.edit_location_distance', callback: () => this.onMove(row) },
        { mfKey: 'page.search_item.action_sheet.share_with_friends', callback: () => this.onShare(row) },
        { mfKey: 'page.search_item.action_sheet.remove_this_alert', callback: () => this.onRemove(row) },
      ],
      destructiveButtonIndex: 2,
    })
  }

  private onSell = () => {
    const { actions } = this.props
    Keyboard.dismiss()
    actions.requireAuth({ via: 'searchpage:sell' }, () =>
      actions.presentSellPageWithLocationRequired({}, 'trending_search'),
    )
  }

  private renderRow = ({ item }: { item: Row }) =>
    'alert' in item ? (
      <SearchAlertRow
        {...item}
        unit={this.props.unit}
        onPress={() => this.props.onOpenAlert(item)}
        onPressMenu={() => this.onPressMenu(item)}
      />
    ) : (
      <TrendingSearchRow
        {...item}
        onSearch={() => this.props.onOpenTrend(item.searchPhrase)}
        onSell={this.onSell}
      />
    )

  private renderNothing() {
    const { status } = this.state
    if (status === 'loading') return <SkeletonRows />
    if (status === 'failed') return <FailedState onRetry={this.load} />
    return <EmptyState picture={picture} mfKeyText="page.search_item.label.nothing_yet" />
  }

  override render() {
    const { alertRows, hasAlerts, trendingSearches, unit } = this.props
    // The trends wait for the alerts, which come above them: a row must not move away from under a finger.
    const isAwaitingAlerts = hasAlerts && alertRows.length === 0 && this.state.status === 'loading'
    const sections: Section[] = [
      { key: 'my_alerts', data: alertRows },
      { key: 'trending_searches', data: trendingSearches },
    ]
    const filled = sections.filter(({ data }) => data.length > 0)
    if (filled.length === 0 || isAwaitingAlerts) return this.renderNothing()
    return (
      <SectionList
        sections={filled}
        extraData={unit}
        keyExtractor={(row) => ('alert' in row ? row.alert._id : row.searchPhrase)}
        initialNumToRender={16}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        stickySectionHeadersEnabled={false}
        renderItem={this.renderRow}
        renderSectionHeader={renderHeader}
        ItemSeparatorComponent={RowLine}
        onEndReached={this.onEndReached}
      />
    )
  }
}

/** What the search tab shows while nothing is searched for. */
export const AlertsAndTrends = connector(Lists)

const styles = StyleSheet.create({
  header: {
    paddingHorizontal: space.l,
    paddingTop: space.l,
    paddingBottom: space.s,
    backgroundColor: color.ground,
  },
  heading: { ...typography.small, fontWeight: 'bold', color: color.textMuted },
  besideBadge: { marginRight: 2 * COLUMN_WIDTH },
  line: { height: 1, marginLeft: space.l, backgroundColor: color.hairline },
})
