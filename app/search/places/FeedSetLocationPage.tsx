import { Component } from 'react'
import { isSameLocation } from '../../../device/places/geo'
import { applyCustomLocation } from '../../feeds/lists/productListAction'
import { getBrowsingLocation } from '../../feeds/lists/productListState'
import { LocationPicker, type PickedLocation } from '../../feeds/place/LocationPicker'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'

const connector = connectTo(
  (state) => ({
    startPlace: getBrowsingLocation(state),
    startOption: state.productList.selectedCustomRadiusOption,
  }),
  { actions: { tagEvent, applyCustomLocation } },
)

class FeedSetLocation extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'FEED_SET_LOCATION_PAGE'>
> {
  override componentDidMount() {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_ENTERED_BROWSE_LISTING_ANYWHERE_PAGE)
  }

  private onApply = (picked: PickedLocation) => {
    const { location, radiusInMeter, selectedRadiusOption, radiusRawValue, radiusUnit } = picked
    const { actions, startPlace, navigationAction } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_APPLIED_BROWSE_LISTING_ANYWHERE, {
      radius: radiusRawValue === null ? 'default' : `${radiusRawValue}${radiusUnit}`,
      changed_location: !isSameLocation(location, startPlace),
      location_lat: location.lat,
      location_lng: location.lng,
    })
    actions.applyCustomLocation(location, radiusInMeter, selectedRadiusOption)
    navigationAction.dismissModal()
  }

  override render() {
    return (
      <LocationPicker
        initialLocation={this.props.startPlace}
        initialSelectedRadiusOption={this.props.startOption}
        onPressSetBrowsingLocationButton={this.onApply}
      />
    )
  }
}

/** Moves all feeds to another place. */
export const FeedSetLocationPage = connector(FeedSetLocation)
