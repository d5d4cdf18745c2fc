import { LocationPicker, type LocationPickerProps } from '../../feeds/place/LocationPicker'
import type { ScreenProps } from '../../navigation/screenProps'

declare module '../../navigation/routes' {
  interface RouteParams {
    SET_LOCATION_PAGE: LocationPickerProps
  }
}

export const SetLocationPage = (props: ScreenProps<'SET_LOCATION_PAGE'>) => <LocationPicker {...props} />
