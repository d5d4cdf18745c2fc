import { Component } from 'react'
import { StyleSheet } from 'react-native'
import { DEFAULT_PIN_LIMIT } from '../../../contract/listings/listings'
import type { TypedId } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import type { ScreenProps } from '../../navigation/screenProps'
import { profileAction } from '../../people/profileAction'
import { getRatingFetchState } from '../../people/tolvaneUser'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { Page } from '../../ui/pages/Page'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { space, typography } from '../../ui/theme'
import { SaveButton } from '../SaveButton'
import { RatingList } from './RatingList'
import { type Expandable, SelectableRatingItem } from './ratingCards'
import { selectRatingRows, type TrustRow } from './trustRows'

const connector = connectTo(
  (state) => {
    const myTypedId = getMyTypedId(state)
    return {
      myTypedId,
      rowData: selectRatingRows(state, myTypedId),
      pinnedRatingTypedIds:
        getRatingFetchState(state, myTypedId)?.pinnedRatingTypedIdHeap.toArray() ?? EMPTY_ARRAY,
      maxNumberOfRatingsCanBePinned: state.options.tolvanePinnedRatingLimit ?? DEFAULT_PIN_LIMIT,
      isPinningRating: state.tolvaneUser.isPinningRating,
    }
  },
  { profileAction },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'PinFeedbackPage'>

interface State {
  /** Absent until a row is tapped, so that pinned ratings which are still on their way are not unpinned. */
  chosen?: readonly TypedId<'rating'>[]
}

class PinFeedback extends Component<Props, State> {
  override state: State = {}

  private get selected(): readonly TypedId<'rating'>[] {
    return this.state.chosen ?? this.props.pinnedRatingTypedIds
  }

  private onRatingItemPress = (id: TypedId<'rating'>) => {
    const { selected, props } = this
    if (selected.includes(id)) this.setState({ chosen: selected.filter((other) => other !== id) })
    else if (selected.length < props.maxNumberOfRatingsCanBePinned)
      this.setState({ chosen: [...selected, id] })
  }

  private onSave = () => this.props.profileAction.pinRatings(this.selected)

  override render() {
    const { myTypedId, rowData, isPinningRating } = this.props
    const { selected } = this
    const renderRow = (row: TrustRow, expansion: Expandable) =>
      row.type === 'rating' ? (
        <SelectableRatingItem
          {...expansion}
          ratingTypedId={row.ratingTypedId}
          selected={selected.includes(row.ratingTypedId)}
          onPress={this.onRatingItemPress}
        />
      ) : null
    return (
      <Page
        mfKeyTitle="page.pin_feedback.title"
        right={
          <SaveButton
            mfKey="page.pin_feedback.right_nav_bar"
            mfArgs={{ NUM: selected.length }}
            screen={this.props}
            onSave={this.onSave}
          />
        }
      >
        <RatingList
          tolvaneUserTypedId={myTypedId}
          rows={rowData}
          header={<MFText mfKey="page.pin_feedback.list.header" style={styles.header} />}
          mfKeyNoRatings="page.pin_feedback.empty"
          renderRow={renderRow}
        />
        {isPinningRating && <LoadingOverlay />}
      </Page>
    )
  }
}

/** The choice of the ratings that stand first on my trust list. */
export const PinFeedbackPage = connector(PinFeedback)

const styles = StyleSheet.create({
  header: { ...typography.small, textAlign: 'center', paddingHorizontal: space.l, paddingVertical: space.s },
})
