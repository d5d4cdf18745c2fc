import { Component } from 'react'
import type { TypedId } from '../../../contract/values'
import { resendVerificationEmail } from '../../data/functions/accountFunctions'
import type { ScreenProps } from '../../navigation/screenProps'
import { shopNameOf } from '../../people/names'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Page } from '../../ui/pages/Page'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { whileBusy } from '../../ui/whileBusy'
import { RatingList } from './RatingList'
import { type Expandable, TrustListRatingItem } from './ratingCards'
import { PinFeedbackBadge, TryPinFeedbackCard, VerificationCell, VerifyEmailCell } from './trustCells'
import { selectTrustRows, type TrustRow } from './trustRows'

declare module '../../navigation/routes' {
  interface RouteParams {
    TrustListPage: { tolvaneUserTypedId: TypedId<'tolvane_user'> | null }
  }
}

type OwnProps = ScreenProps<'TrustListPage'>

const connector = connectTo(
  (state, { tolvaneUserTypedId }: OwnProps) => ({
    user: getEntity(state, 'tolvane_user', tolvaneUserTypedId),
    isMyProfile: tolvaneUserTypedId === getMyTypedId(state),
    rows: selectTrustRows(state, tolvaneUserTypedId),
  }),
  { actions: { resendVerificationEmail }, alertAction, trackEventAction },
)

class TrustList extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override state = { isLoading: false }

  override componentDidMount() {
    const { user, isMyProfile, trackEventAction } = this.props
    trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_VISITED_FEEDBACK_TAB_IN_USER_PROFILE, {
      name: user?.display_full_name ?? '',
      is_my_profile: isMyProfile,
    })
  }

  private onPinPress = () => this.props.navigationAction.presentModal(PAGE_NAMES.PIN_FEEDBACK_PAGE)

  private onPressResendVerificationEmail = () =>
    whileBusy(this, 'isLoading', async () => {
      await this.props.actions.resendVerificationEmail()
      this.props.alertAction.ok({ mfKeyContent: 'alert.verification_email.sent' })
    })

  private renderRow = (row: TrustRow, expansion: Expandable) => {
    switch (row.type) {
      case 'pin-feedback-batch':
        return <PinFeedbackBadge onPress={this.onPinPress} />
      case 'try-pin-feedback':
        return <TryPinFeedbackCard onPress={this.onPinPress} />
      case 'pinned-rating':
      case 'rating':
        return (
          <TrustListRatingItem
            {...expansion}
            ratingTypedId={row.ratingTypedId}
            pinned={row.type === 'pinned-rating'}
          />
        )
      case 'verification':
        return <VerificationCell verifiedType={row.verifiedType} name={shopNameOf(this.props.user)} />
      case 'verify-email':
        return <VerifyEmailCell onPress={this.onPressResendVerificationEmail} />
    }
  }

  override render() {
    const { tolvaneUserTypedId, rows } = this.props
    return (
      <Page mfKeyTitle="page.trust_list.title">
        <RatingList
          refreshes
          tolvaneUserTypedId={tolvaneUserTypedId}
          rows={rows}
          mfKeyNoRatings="page.profile.trust_list.label.no_feedback"
          renderRow={this.renderRow}
        />
        {this.state.isLoading && <LoadingOverlay />}
      </Page>
    )
  }
}

/** What speaks for a person: the ratings after their deals, and what they have verified. */
export const TrustListPage = connector(TrustList)
