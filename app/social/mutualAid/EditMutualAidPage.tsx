import { Component, createRef } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { type LatLng, toLatLng } from '../../../contract/values'
import type { DetailedLocation } from '../../../device/places/geo'
import { fetchDetailedLocation } from '../../data/appLevel/geolocationAction'
import { mutualAidsAction } from '../../feeds/mutualAid/mutualAidsAction'
import type { HelpWith, MutualAidPost } from '../../feeds/mutualAid/serializeMutualAid'
import { MFText } from '../../i18n/MFText'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { getDevicePosition } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { GuardedPage } from '../../ui/pages/GuardedPage'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { color, space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import { HelloBanner } from './HelloBanner'
import { MutualAidsShareDialog } from './MutualAidsShareDialog'
import { OfferPictures } from './OfferPictures'
import { placeTextOf, publicPlaceTextOf, withRoute } from './offerPlace'
import { FactRow, HelpWithBlock } from './offerRows'

declare module '../../navigation/routes' {
  interface RouteParams {
    /** Null for a new post. */
    FEED_EDIT_MUTUAL_AIDS_PAGE: { mutualAid: MutualAidPost | null }
  }
}

const connector = connectTo(
  (state) => ({
    name: getMe(state)?.displayFullName,
    city: state.app.city ?? undefined,
    countryCode: state.app.countryCodeByGPS || state.app.countryCode || undefined,
    here: getDevicePosition(state),
    customLocation: state.mutualAids.customLocation,
  }),
  { mutualAidsAction, alertAction, actions: { fetchDetailedLocation, tagEvent } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'FEED_EDIT_MUTUAL_AIDS_PAGE'>

interface State {
  helpWith: HelpWith
  detailedLocation: DetailedLocation
  isSubmitting: boolean
  /** An option has been toggled. */
  dirty: boolean
}

class EditMutualAid extends Component<Props, State> {
  override state: State = {
    helpWith: this.props.mutualAid?.helpWith ?? { shopping: true, mail: true, chat: true, supplies: true },
    detailedLocation: this.props.mutualAid?.detailedLocation ?? {},
    isSubmitting: false,
    dirty: false,
  }
  private readonly pictures = createRef<OfferPictures>()

  /** Whoever keeps their position to themselves chooses the place. */
  private get point() {
    return this.props.here ?? this.props.customLocation
  }

  override componentDidMount() {
    if (!this.props.mutualAid && this.point) this.lookUp(this.point)
  }

  override componentDidUpdate(before: Props) {
    const { mutualAid, here, customLocation } = this.props
    if (customLocation && customLocation !== before.customLocation) this.lookUp(customLocation)
    // The position may come while the page is open.
    else if (here && !before.here && !mutualAid && !customLocation) this.lookUp(here)
  }

  private lookUp(point: LatLng) {
    inBackground(async () => {
      const options = { preferNativeModule: false, bypassCache: true }
      const found = await this.props.actions.fetchDetailedLocation(point, options)
      this.setState({ detailedLocation: withRoute(found) })
    })
  }

  /** A post whose place was not touched stays where it is, wherever it is edited. */
  private getPlace() {
    const { mutualAid: before, here, city, countryCode } = this.props
    const geo = this.point
    const { detailedLocation } = this.state
    if (before && detailedLocation === before.detailedLocation)
      return {
        geo: toLatLng(before.geo),
        city: before.city,
        countryCode: before.countryCode,
        detailedLocation,
      }
    return geo && { geo, city: here ? city : detailedLocation.city, countryCode, detailedLocation }
  }

  private submit = async () => {
    const { mutualAid: before, actions } = this.props
    const pictures = await this.pictures.current?.capture()
    const place = this.getPlace()
    if (!place || !pictures) throw new Error('A post needs a place and its pictures')
    const request = { ...place, ...pictures, helpWith: this.state.helpWith }
    const mutualAid = await this.props.mutualAidsAction.submitMutualAid(request)
    actions.tagEvent(TRACKING_EVENTS[before ? 'EVENT_EDITTED_MUTUAL_AID' : 'EVENT_CREATED_MUTUAL_AID'])
    this.props.navigationAction.dismissModal()
    if (mutualAid) MutualAidsShareDialog.show({ mutualAid })
  }

  private delete = async () => {
    await this.props.mutualAidsAction.deleteMutualAid()
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_DELETED_MUTUAL_AID)
    this.props.navigationAction.dismissModal()
  }

  private onContinue = () => {
    const { alertAction } = this.props
    if (!Object.values(this.state.helpWith).includes(true))
      return alertAction.ok({ mfKeyContent: 'page.mutual_aids.alert.no_options' })
    if (!this.getPlace()) return alertAction.ok({ mfKeyContent: 'interface.help.no_place' })
    return whileBusy(this, 'isSubmitting', this.submit, {
      mfKeyContent: 'page.mutual_aids.alert.failed_to_submit',
    })
  }

  private onDelete = () => {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_DELETE_MUTUAL_AID)
    this.props.alertAction.two({
      mfKeyTitle: 'page.mutual_aids.confirmation.delete.title',
      positive: {
        mfKey: 'verb.confirm',
        callback: () =>
          whileBusy(this, 'isSubmitting', this.delete, {
            mfKeyContent: 'page.mutual_aids.alert.failed_to_delete',
          }),
      },
      negative: { mfKey: 'verb.cancel' },
    })
  }

  private onToggle = (option: keyof HelpWith) =>
    this.setState(({ helpWith }) => ({ helpWith: { ...helpWith, [option]: !helpWith[option] }, dirty: true }))

  private onPressLocation = () => {
    const { mutualAid, actions, navigationAction } = this.props
    const page = mutualAid ? 'EDIT' : 'OFFER_HELP'
    actions.tagEvent(TRACKING_EVENTS[`EVENT_TAP_CHANGE_LOCATION_IN_MUTUAL_AID_${page}_PAGE`])
    navigationAction.presentModal(PAGE_NAMES.MUTUAL_AIDS_SET_LOCATION_PAGE)
  }

  private renderActions() {
    const button = { disabled: this.state.isSubmitting, style: styles.button }
    return (
      <View style={styles.actionBar}>
        {this.props.mutualAid && (
          <Button
            {...button}
            kind="secondary"
            mfKey="page.mutual_aids.action.delete"
            onPress={this.onDelete}
          />
        )}
        <Button {...button} mfKey="page.mutual_aids.action.continue" onPress={this.onContinue} />
      </View>
    )
  }

  override render() {
    const { mutualAid, name, city, navigationAction } = this.props
    const { helpWith, detailedLocation, isSubmitting, dirty } = this.state
    return (
      <View style={styles.screen}>
        <GuardedPage
          mfKeyTitle={`page.mutual_aids.${mutualAid ? 'edit' : 'new'}.title`}
          isChanged={dirty}
          isBusy={isSubmitting}
          onLeave={() => navigationAction.dismissModal()}
        >
          <HelloBanner mfKey="page.mutual_aids.banner.message1" />
          <ScrollView contentContainerStyle={styles.form}>
            <FactRow mfKey="page.mutual_aids.label.name" value={name} />
            <FactRow
              mfKey="page.mutual_aids.label.location"
              value={placeTextOf(detailedLocation)}
              onPress={this.onPressLocation}
            />
            <HelpWithBlock helpWith={helpWith} onToggle={this.onToggle} />
            <View style={styles.warnings}>
              <MFText mfKey="page.mutual_aids.warning0" style={typography.caption} />
              <MFText mfKey="page.mutual_aids.warning1" style={typography.caption} />
            </View>
          </ScrollView>
          {this.renderActions()}
        </GuardedPage>
        <OfferPictures
          ref={this.pictures}
          name={name}
          place={publicPlaceTextOf({ city: mutualAid?.city ?? city, ...detailedLocation })}
          helpWith={helpWith}
        />
        {isSubmitting && <LoadingOverlay />}
      </View>
    )
  }
}

/** Writes, changes or deletes my offer of help. */
export const EditMutualAidPage = connector(EditMutualAid)

const styles = StyleSheet.create({
  screen: { flex: 1 },
  form: { paddingHorizontal: space.l, paddingBottom: space.l },
  warnings: { gap: space.s, marginTop: space.xl },
  actionBar: {
    flexDirection: 'row',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderTopWidth: 1,
    borderColor: color.hairline,
    backgroundColor: color.surface,
  },
  button: { flex: 1, paddingHorizontal: space.s },
})
