import { Component, type ReactElement } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import type { MessageKey } from '../../i18n/translate'
import noFeedback from '../../img/generated/img_no_feedback.png'
import { profileAction } from '../../people/profileAction'
import { getRatingFetchState } from '../../people/tolvaneUser'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { RetryRow } from '../../ui/states/RetryRow'
import { color, space } from '../../ui/theme'
import type { Expandable } from './ratingCards'
import { keyOf, type TrustRow } from './trustRows'

interface OwnProps {
  tolvaneUserTypedId: TypedId<'tolvane_user'> | null
  rows: readonly TrustRow[]
  header?: ReactElement
  /** The ratings that are held show at once, and are asked for again: there may be new ones. */
  refreshes?: boolean
  /** Said below the rows when the person has no rating at all. */
  mfKeyNoRatings: MessageKey
  renderRow(row: TrustRow, expansion: Expandable): ReactElement | null
}

const connector = connectTo(
  (state, { tolvaneUserTypedId }: OwnProps) => ({
    fetchState: getRatingFetchState(state, tolvaneUserTypedId),
  }),
  { profileAction },
)

interface State {
  failed?: { refresh: boolean }
  /** Kept here, since a card that scrolls far out of view is unmounted. */
  expandedCell: Record<string, true>
}

class List extends Component<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { expandedCell: {} }

  override componentDidMount() {
    this.fetch(this.props.refreshes)
  }

  private fetch(refresh = false) {
    const { tolvaneUserTypedId, profileAction } = this.props
    this.setState({ failed: undefined })
    profileAction
      .fetchRatings(tolvaneUserTypedId, { refresh })
      .catch(() => this.setState({ failed: { refresh } }))
  }

  private onRetry = () => this.fetch(this.state.failed?.refresh)

  // The end is reached anew whenever the footer changes, so a failure would repeat itself for ever.
  private onEndReached = () => {
    if (!this.state.failed) this.fetch()
  }

  private onPressExpand = (ratingTypedId: TypedId<'rating'>) =>
    this.setState(({ expandedCell }) => ({ expandedCell: { ...expandedCell, [ratingTypedId]: true } }))

  private renderFooter() {
    const { fetchState, rows, mfKeyNoRatings } = this.props
    if (fetchState?.isFetching) return <LoadingIndicator style={styles.spinner} />
    if (this.state.failed)
      return rows.length > 0 ? (
        <RetryRow mfKey="interface.failed.title" onRetry={this.onRetry} />
      ) : (
        <FailedState onRetry={this.onRetry} />
      )
    return (
      fetchState?.endReached &&
      fetchState.offset === 0 && <EmptyState picture={noFeedback} mfKeyText={mfKeyNoRatings} />
    )
  }

  override render() {
    const { rows, header, renderRow } = this.props
    const isExpanded = (row: TrustRow) =>
      'ratingTypedId' in row && row.ratingTypedId in this.state.expandedCell
    return (
      <FlatList
        data={rows}
        keyExtractor={keyOf}
        style={styles.ground}
        contentContainerStyle={styles.content}
        renderItem={({ item }) =>
          renderRow(item, { expanded: isExpanded(item), onPressExpand: this.onPressExpand })
        }
        ListHeaderComponent={header}
        ListFooterComponent={<View style={styles.footer}>{this.renderFooter()}</View>}
        ListFooterComponentStyle={styles.footer}
        onEndReached={this.onEndReached}
      />
    )
  }
}

/** Rows that hold a person's ratings, which it fetches page by page. */
export const RatingList = connector(List)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.placeholder },
  content: { flexGrow: 1, gap: space.s, padding: space.m },
  footer: { flexGrow: 1 },
  spinner: { padding: space.l },
})
