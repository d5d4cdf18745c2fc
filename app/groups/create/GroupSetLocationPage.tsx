import { Component } from 'react'
import type { LatLng } from '../../../contract/values'
import { getLocationAddress } from '../../../device/places/geo'
import { LocationPicker, type PickedLocation } from '../../feeds/place/LocationPicker'
import type { ScreenProps } from '../../navigation/screenProps'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { whileBusy } from '../../ui/whileBusy'

export interface GroupLocation {
  location: LatLng
  locationName: string | null
}

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupSetLocationPage: {
      initialLocation?: LatLng | null
      /** The page closes by itself afterwards. */
      onPressSetGroupLocation(picked: GroupLocation): void
    }
  }
}

/** Returns null after a failure, since a group can do without the name of its place. */
export const placeNameOf = (location: LatLng) =>
  getLocationAddress(location, true).then(
    (name) => name || null,
    () => null,
  )

export class GroupSetLocationPage extends Component<
  ScreenProps<'GroupSetLocationPage'>,
  { isBusy: boolean }
> {
  override state = { isBusy: false }

  private onApply = ({ location, locationName: found }: PickedLocation) =>
    whileBusy(this, 'isBusy', async () => {
      const locationName = found ?? (await placeNameOf(location))
      if (!this.props.isInFront()) return
      this.props.onPressSetGroupLocation({ location, locationName })
      this.props.navigationAction.pop()
    })

  override render() {
    return (
      <>
        <LocationPicker
          initialLocation={this.props.initialLocation}
          pageTitleMFKey="page.group_set_location.title"
          mfKeys={{ setLocation: 'page.group_set_location.title' }}
          hideRadius
          hideCircleMarker
          showNavBarApplyButton
          onPressCloseButton={() => this.props.navigationAction.pop()}
          onPressSetBrowsingLocationButton={this.onApply}
        />
        {this.state.isBusy && <LoadingOverlay />}
      </>
    )
  }
}
