import { Component, type ReactNode } from 'react'
import { Animated, type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { type LatLng, toLatLng } from '../../../contract/values'
import { MapView, type Region } from '../../../device/map/MapView'
import { cameraOn, isCentredOn, pointsPerMetre, type Size } from '../../../device/map/regions'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconPin from '../../img/generated/ic_map_pin.png'
import iconMyLocation from '../../img/generated/ic_my_location.png'
import iconClear from '../../img/generated/icon_search_bar_clear.png'
import iconSearch from '../../img/generated/search_icon_light_gray.png'
import { dismissModal, push } from '../../navigation/navigationAction'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { FALLBACK_GEOLOCATION } from '../../store/vocabulary/geoConstants'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { StepSlider } from '../../ui/forms/StepSlider'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { metresIn, optionOfRadius, regionAround, unitNameOf } from './radiusOptions'

export interface PickedLocation {
  location: LatLng
  /** The name of a place that was found by its name, while the map still shows it. */
  locationName: string | null
  /** 0, option 0 and a raw value of null all mean the whole country. */
  radiusInMeter: number
  selectedRadiusOption: number
  radiusRawValue: number | null
  radiusUnit: DistanceUnit
}

export interface LocationPickerProps {
  /** Without one the map opens where the device is. */
  initialLocation?: LatLng | null
  initialSelectedRadiusInMeter?: number | null
  /** Wins over the radius, unless it is 0. */
  initialSelectedRadiusOption?: number | null
  pageTitleMFKey?: MessageKey
  mfKeys?: { setLocation?: MessageKey; navBarApply?: MessageKey }
  hideCircleMarker?: boolean
  hideRadius?: boolean
  /** Hides the radius, the bottom button and the way back to the person's own position. */
  hideMapSettings?: boolean
  hideBottomApplyButton?: boolean
  showNavBarApplyButton?: boolean
  /** Stands at the centre of the map, in place of the pin. */
  renderCustomMarker?(): ReactNode
  /** Stands below the search bar. */
  renderDisclaimer?(): ReactNode
  /** The callback has to close the page. */
  onPressSetBrowsingLocationButton?(picked: PickedLocation): void
  onPressCloseButton?(): void
}

const connector = connectTo(
  (state) => ({
    here: getLastKnownGeolocation(state),
    unit: state.app.distanceUnit,
    options: state.productList[state.app.distanceUnit === 'km' ? 'radiusOptionsInKm' : 'radiusOptionsInMile'],
  }),
  { actions: { push, dismissModal } },
)

type Props = LocationPickerProps & ConnectedProps<typeof connector>
type NamedPlace = LatLng & { name: string }

interface State {
  mapRegion: Region
  selectedRadiusOption: number
  selectedLocation: NamedPlace | null
}

const PIN_HEIGHT = 45
/** The circle is laid out once, at this size, and scaled while the map moves. */
const CIRCLE_SIZE = 320
/** For so long after a step of the slider, the map may still report the zoom of the step before. */
const SLIDER_SETTLES_MS = 100

const radiusOf = ({ options, unit }: Props, option: number) => (options[option] ?? 0) * metresIn(unit)

function initialStateOf(props: Props): State {
  const { options, unit, initialSelectedRadiusOption, initialSelectedRadiusInMeter } = props
  const option = initialSelectedRadiusOption || optionOfRadius(options, unit, initialSelectedRadiusInMeter)
  const centre = props.initialLocation ?? props.here ?? FALLBACK_GEOLOCATION
  return {
    mapRegion: regionAround(centre, radiusOf(props, option)),
    selectedRadiusOption: option,
    selectedLocation: null,
  }
}

class Picker extends Component<Props, State> {
  override state = initialStateOf(this.props)
  /** Runs ahead of `mapRegion` while the map moves. */
  private shown = this.state.mapRegion
  private size?: Size
  private slidAt = 0
  private readonly circleScale = new Animated.Value(0)

  private get radiusInMeter() {
    return radiusOf(this.props, this.state.selectedRadiusOption)
  }

  /** The place that was found by its name, until the person moves the map away from it. */
  private get namedPlace() {
    const { selectedLocation: place } = this.state
    if (!place || !this.size) return place
    const centre = { latitude: place.lat, longitude: place.lng }
    return isCentredOn(centre, cameraOn(this.shown, this.size)) ? place : null
  }

  private get pickedPoint() {
    return toLatLng(this.namedPlace ?? this.shown)
  }

  private follow = (region: Region) => {
    this.shown = region
    if (!this.size) return
    const diameter = 2 * this.radiusInMeter * pointsPerMetre(region, cameraOn(region, this.size))
    this.circleScale.setValue(diameter / CIRCLE_SIZE)
  }

  private goTo({ lat, lng }: LatLng, selectedLocation: NamedPlace | null) {
    const mapRegion = { ...this.shown, latitude: lat, longitude: lng }
    this.follow(mapRegion)
    this.setState({ mapRegion, selectedLocation })
  }

  private onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (layout.width > 0) this.size = layout
    this.follow(this.shown)
  }

  private onMapRests = (mapRegion: Region) => {
    if (Date.now() - this.slidAt < SLIDER_SETTLES_MS) return
    this.follow(mapRegion)
    this.setState({ mapRegion, selectedLocation: this.namedPlace })
  }

  private onSlide = (selectedRadiusOption: number) => {
    const mapRegion = regionAround(this.pickedPoint, radiusOf(this.props, selectedRadiusOption))
    this.slidAt = Date.now()
    this.setState({ selectedRadiusOption, mapRegion }, () => this.follow(mapRegion))
  }

  private onPressSearch = () =>
    this.props.actions.push(PAGE_NAMES.SEARCH_LOCATION_PAGE, {
      onSelect: (place: NamedPlace) => this.goTo(place, place),
    })

  private onApply = () => {
    const { onPressSetBrowsingLocationButton, options, unit, actions } = this.props
    const { selectedRadiusOption } = this.state
    if (!onPressSetBrowsingLocationButton) return actions.dismissModal()
    return onPressSetBrowsingLocationButton({
      location: this.pickedPoint,
      locationName: this.namedPlace?.name ?? null,
      radiusInMeter: this.radiusInMeter,
      selectedRadiusOption,
      radiusRawValue: options[selectedRadiusOption] ?? null,
      radiusUnit: unit,
    })
  }

  private renderSearchBar() {
    const name = this.state.selectedLocation?.name
    return (
      <View style={styles.searchBar}>
        <Touchable hasText disabled={name !== undefined} style={styles.search} onPress={this.onPressSearch}>
          <Icon source={iconSearch} />
          <MFText
            preformatted={name ?? translate('page.set_location.search_button')}
            numberOfLines={1}
            maxFontSizeMultiplier={1.4}
            style={[styles.searchText, name === undefined && styles.muted]}
          />
        </Touchable>
        {name !== undefined && (
          <IconButton
            source={iconClear}
            mfKeyLabel="interface.clear_text"
            onPress={() => this.setState({ selectedLocation: null })}
          />
        )}
      </View>
    )
  }

  private renderMap() {
    const { here, hideCircleMarker, hideMapSettings, renderCustomMarker, renderDisclaimer } = this.props
    return (
      <View style={styles.map} onLayout={this.onLayout}>
        <MapView
          showsUserLocation
          rotateEnabled={false}
          region={this.state.mapRegion}
          style={styles.map}
          onRegionChange={this.follow}
          onRegionChangeComplete={this.onMapRests}
        />
        {!hideCircleMarker && this.radiusInMeter > 0 && (
          <View style={styles.centred}>
            <Animated.View style={[styles.circle, { transform: [{ scale: this.circleScale }] }]} />
          </View>
        )}
        <View style={styles.centred}>
          {renderCustomMarker?.() ?? <Icon source={iconPin} style={styles.pin} />}
        </View>
        <View style={styles.top}>
          {this.renderSearchBar()}
          {renderDisclaimer && <View style={styles.disclaimer}>{renderDisclaimer()}</View>}
        </View>
        {here && !hideMapSettings && (
          <View style={styles.myLocation}>
            <IconButton
              source={iconMyLocation}
              mfKeyLabel="page.set_location.my_location"
              onPress={() => this.goTo(here, null)}
            />
          </View>
        )}
      </View>
    )
  }

  private renderRadius() {
    const { options, unit } = this.props
    const { selectedRadiusOption } = this.state
    const value = options[selectedRadiusOption]
    const text = value
      ? `${translate('page.set_location.distance_limit')}${value}${unitNameOf(unit)}`
      : translate('page.set_location.currently_browsing_nationally')
    return (
      <View>
        <MFText preformatted={text} style={styles.radiusText} />
        <StepSlider
          steps={options.length}
          value={selectedRadiusOption}
          label={translate('page.set_location.distance')}
          valueText={text}
          onValueChange={this.onSlide}
        />
      </View>
    )
  }

  override render() {
    const { hideMapSettings, hideRadius, hideBottomApplyButton, showNavBarApplyButton, mfKeys } = this.props
    return (
      <Page
        mfKeyTitle={this.props.pageTitleMFKey ?? 'page.set_location.title'}
        right={
          showNavBarApplyButton && (
            <NavBarTextButton
              mfKey={mfKeys?.navBarApply ?? 'page.set_location.nav_bar.right'}
              onPress={this.onApply}
            />
          )
        }
        onLeave={this.props.onPressCloseButton}
      >
        {this.renderMap()}
        {!hideMapSettings && !(hideRadius && hideBottomApplyButton) && (
          <View style={styles.panel}>
            {!hideRadius && this.renderRadius()}
            {!hideBottomApplyButton && (
              <Button
                mfKey={mfKeys?.setLocation ?? 'page.set_location.set_browsing_location'}
                onPress={this.onApply}
              />
            )}
          </View>
        )}
      </Page>
    )
  }
}

/** A whole page on which a place, and a radius around it, are chosen: the place is what lies under the pin. */
export const LocationPicker = connector(Picker)

const styles = StyleSheet.create({
  map: { flex: 1, overflow: 'hidden' },
  centred: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  circle: {
    width: CIRCLE_SIZE,
    height: CIRCLE_SIZE,
    borderRadius: CIRCLE_SIZE / 2,
    borderWidth: 2,
    borderColor: color.brand,
    backgroundColor: `${color.brand}24`,
  },
  pin: { marginBottom: PIN_HEIGHT },
  top: { position: 'absolute', top: space.m, left: space.m, right: space.m, pointerEvents: 'box-none' },
  searchBar: {
    ...shadow,
    flexDirection: 'row',
    borderRadius: radius.control,
    backgroundColor: color.surface,
  },
  search: {
    flex: 1,
    height: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
  },
  searchText: { ...typography.body, flex: 1 },
  muted: { color: color.textMuted },
  disclaimer: { alignItems: 'center', marginTop: space.s, pointerEvents: 'none' },
  myLocation: {
    ...shadow,
    position: 'absolute',
    right: space.m,
    bottom: space.xl,
    borderRadius: TOUCH_TARGET / 2,
    backgroundColor: color.surface,
  },
  panel: { gap: space.s, padding: space.l, borderTopWidth: 1, borderColor: color.hairline },
  radiusText: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
})
