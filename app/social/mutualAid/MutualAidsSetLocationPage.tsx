import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { mutualAidsAction } from '../../feeds/mutualAid/mutualAidsAction'
import { LocationPicker, type PickedLocation } from '../../feeds/place/LocationPicker'
import { MFText } from '../../i18n/MFText'
import iconLock from '../../img/generated/ic_map_lock.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { getDevicePosition } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'
import { isTooFarToHelp } from './offerPlace'

const connector = connectTo(
  (state) => ({ here: getDevicePosition(state), customLocation: state.mutualAids.customLocation }),
  { mutualAidsAction, alertAction },
)

const renderDisclaimer = () => (
  <View style={styles.pill}>
    <Icon source={iconLock} size={12} />
    <MFText mfKey="page.mutual_aids.set_location.disclaimer" style={styles.disclaimer} />
  </View>
)

class SetLocation extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'MutualAidsSetLocationPage'>
> {
  private onApply = ({ location }: PickedLocation) => {
    const { here, alertAction, mutualAidsAction, navigationAction } = this.props
    if (isTooFarToHelp(here, location))
      return alertAction.ok({ mfKeyContent: 'page.mutual_aids.set_location.exceed_distance' })
    mutualAidsAction.applyCustomLocation(location)
    navigationAction.dismissModal()
  }

  override render() {
    return (
      <LocationPicker
        initialLocation={this.props.customLocation}
        pageTitleMFKey="page.mutual_aids.set_location.title"
        mfKeys={{ navBarApply: 'page.mutual_aids.set_location.apply' }}
        showNavBarApplyButton
        hideBottomApplyButton
        hideRadius
        hideCircleMarker
        renderDisclaimer={renderDisclaimer}
        onPressSetBrowsingLocationButton={this.onApply}
      />
    )
  }
}

/** Moves the place that an offer of help names, within walking distance. */
export const MutualAidsSetLocationPage = connector(SetLocation)

const styles = StyleSheet.create({
  pill: {
    minHeight: 24,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.m,
    borderRadius: radius.chip,
    backgroundColor: 'rgba(255, 255, 255, 0.8)',
  },
  disclaimer: { ...typography.caption, flexShrink: 1, color: color.text },
})
