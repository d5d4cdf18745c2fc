import { PureComponent } from 'react'
import { StyleSheet, View } from 'react-native'
import { getCurrentRoute, getIsDrawerOpen, NavigationTypes } from '../../navigation/navigation'
import { navigationAction } from '../../navigation/navigationAction'
import type { Route } from '../../navigation/routes'
import { ScreenActiveContext, type ScreenPlace, ScreenPlaceContext } from '../../navigation/screenProps'
import { action } from '../../store/action'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { type RootState, store } from '../../store/currentStore'
import { RoutePage } from './RoutePage'

interface OwnProps {
  route: Route
  place: ScreenPlace
}

const isInFront = (state: RootState, { route }: OwnProps) =>
  getCurrentRoute(state).key === route.key && !getIsDrawerOpen(state)

const connector = connectTo((state, props: OwnProps) => ({ isScreenActive: isInFront(state, props) }), {
  navigationAction,
})

class WrappedScreen extends PureComponent<ConnectedProps<typeof connector> & OwnProps> {
  private setRouteParam = (params: object) => {
    store.dispatch(action(NavigationTypes.SET_PARAMS, { key: this.props.route.key, params }))
  }

  private isInFront = () => isInFront(store.getState(), this.props)

  override render() {
    const { route, place, ...navigationProps } = this.props
    const props = {
      ...route.params,
      ...navigationProps,
      routeName: route.routeName,
      setRouteParam: this.setRouteParam,
      isInFront: this.isInFront,
    }
    return (
      <ScreenPlaceContext value={place}>
        <ScreenActiveContext value={props.isScreenActive}>
          <View role="main" style={styles.screen}>
            <RoutePage {...props} />
          </View>
        </ScreenActiveContext>
      </ScreenPlaceContext>
    )
  }
}

/** Draws the screen of a route and hands it what `ScreenProps` promises. */
export const Screen = connector(WrappedScreen)

const styles = StyleSheet.create({ screen: { flex: 1 } })
