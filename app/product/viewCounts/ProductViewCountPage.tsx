import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { type TypedId, typeless } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import { formatWithDecimalAndSections } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import iconSeen from '../../img/generated/ic_item_seen.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { Page } from '../../ui/pages/Page'
import { Icon } from '../../ui/pictures/Icon'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { color, radius, space, typography } from '../../ui/theme'
import type { AreaChart } from './AreaChart'
import { type DailyViews, fetchLastDaysProductViewData, selectProductView } from './productView'
import { SegmentedControl } from './SegmentedControl'
import {
  dateRangeText,
  tickDates,
  tickLabel,
  totalViews,
  VIEW_COUNT_DAY_RANGES,
  VIEW_COUNT_TICK_STEPS,
} from './viewRanges'

declare module '../../navigation/routes' {
  interface RouteParams {
    ProductViewCountPage: { productTypedId: TypedId<'product'> }
  }
}

const CHART_HEIGHT = 280
const SEGMENTS = VIEW_COUNT_DAY_RANGES.map(
  (DAYS) => ({ mfKey: 'page.product_view_count_page.days', mfArgs: { DAYS } }) as const,
)

type OwnProps = ScreenProps<'ProductViewCountPage'>

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => ({
    viewData: selectProductView(state, typeless(productTypedId)),
    allTimeTotal: totalViews(getEntity(state, 'product', productTypedId)),
  }),
  { actions: { fetchLastDaysProductViewData } },
)

interface State {
  segment: number
  /** The chart and what draws it are a script of their own. */
  Chart?: typeof AreaChart
  hasFailed: boolean
}

const viewsText = (NUM: number) =>
  translate('page.product_view_count_page.#views', {
    NUM,
    FORMATTED_VIEW_COUNT: formatWithDecimalAndSections(NUM, 0, 3),
  })

function Total({ count, span, isMain }: { count: number; span: string; isMain?: boolean }) {
  return (
    <View style={styles.total}>
      <Icon source={iconSeen} />
      <View style={styles.words}>
        <MFText preformatted={viewsText(count)} style={isMain ? typography.display : typography.title} />
        <MFText preformatted={span} style={styles.span} />
      </View>
    </View>
  )
}

class ViewCounts extends Component<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { segment: 0, hasFailed: false }

  override componentDidMount() {
    this.load()
  }

  private load = () => {
    const { actions, productTypedId } = this.props
    this.setState({ hasFailed: false })
    Promise.all([
      import('./AreaChart').then((loaded) => this.setState({ Chart: loaded.AreaChart })),
      actions.fetchLastDaysProductViewData(
        typeless(productTypedId),
        'glance',
        Math.max(...VIEW_COUNT_DAY_RANGES),
      ),
    ]).catch(() => this.setState({ hasFailed: true }))
  }

  private renderFigures() {
    const { viewData, allTimeTotal } = this.props
    const { segment, Chart, hasFailed } = this.state
    if (!viewData || !Chart)
      return hasFailed ? <FailedState onRetry={this.load} /> : <LoadingIndicator style={styles.waiting} />
    const days = viewData.slice(-(VIEW_COUNT_DAY_RANGES[segment] ?? 0))
    const ticks = tickDates(days, VIEW_COUNT_TICK_STEPS[segment] ?? 1)
    const sumOf = (some: readonly DailyViews[]) => some.reduce((sum, { count }) => sum + count, 0)
    return (
      <>
        <Chart
          data={days}
          dataX="date"
          dataY="count"
          height={CHART_HEIGHT}
          tickValues={ticks}
          tickFormat={(date, position) => tickLabel(date, ticks[position - 1])}
          labelsFormat={({ date, count }) => `${date}\n${viewsText(count)}`}
        />
        <View style={styles.totals}>
          <Total count={sumOf(days)} span={`(${dateRangeText(days)})`} />
          {/* The listing's record may be older than the days that have just come. */}
          <Total
            isMain
            count={Math.max(allTimeTotal, sumOf(viewData))}
            span={translate('page.product_view_count_page.all_time')}
          />
        </View>
      </>
    )
  }

  override render() {
    return (
      <Page mfKeyTitle="page.product_view_count_page.title" style={styles.ground}>
        <ScrollView contentContainerStyle={styles.column}>
          <SegmentedControl items={SEGMENTS} onItemPress={(segment) => this.setState({ segment })} />
          <View style={styles.card}>{this.renderFigures()}</View>
        </ScrollView>
      </Page>
    )
  }
}

export const ProductViewCountPage = connector(ViewCounts)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.ground },
  column: { gap: space.l, padding: space.l },
  card: { borderRadius: radius.card, backgroundColor: color.surface },
  waiting: { height: CHART_HEIGHT },
  totals: {
    gap: space.l,
    margin: space.l,
    paddingTop: space.l,
    borderTopWidth: 1,
    borderColor: color.hairline,
  },
  total: { flexDirection: 'row', alignItems: 'center', gap: space.l },
  words: { flexShrink: 1 },
  span: { ...typography.small, color: color.textMuted },
})
