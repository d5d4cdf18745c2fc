import { PureComponent } from 'react'
import { deviceInfo } from '../../../device/phone/platform'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { Layer } from '../../../device/screen/layer'
import { KeyboardHiddenView, OffBottomEdge } from '../../../device/screen/screen'
import { getCurrentRoute, getCurrentTab, type Modal, topOf } from '../../navigation/navigation'
import { navigationAction } from '../../navigation/navigationAction'
import { navigationEventEmitter } from '../../navigation/navigationEvents'
import { type Route, TABS, type TabName } from '../../navigation/routes'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { NAVIGATION_TRANSITION_END, NAVIGATION_TRANSITION_START } from '../../store/eventNames'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { OverBar } from '../../ui/pages/OverBar'
import { Drawer } from './Drawer'
import { MainTabBar } from './MainTabBar'
import { Screen } from './Screen'
import { SlidingStack } from './SlidingStack'

const MAIN_TAB = { key: 'MAIN_TAB' }

const connector = connectTo(
  (state) => ({
    currentRoute: getCurrentRoute(state),
    currentTab: getCurrentTab(state),
    tabs: state.navigation.tabs,
    modals: state.navigation.modals,
  }),
  { navigationAction },
)

type Props = ConnectedProps<typeof connector>

interface State {
  /** A tab is built when it is first selected, and then kept. */
  visitedTabs: readonly TabName[]
}

class Navigator extends PureComponent<Props, State> {
  override state: State = { visitedTabs: [] }

  static getDerivedStateFromProps({ currentTab }: Props, { visitedTabs }: State): State | null {
    return visitedTabs.includes(currentTab) ? null : { visitedTabs: [...visitedTabs, currentTab] }
  }

  override componentDidUpdate({ currentRoute: lastRoute }: Props) {
    const { currentRoute } = this.props
    if (currentRoute.key === lastRoute.key) return
    const transition = { currentRoute, lastRoute }
    navigationEventEmitter.emit(NAVIGATION_TRANSITION_START, transition)
    void runAfterInteractions(() => navigationEventEmitter.emit(NAVIGATION_TRANSITION_END, transition))
  }

  private swipeBack() {
    return deviceInfo.isIOS ? this.props.navigationAction.pop : undefined
  }

  private renderTabScreen = (route: Route, index: number) => {
    const screen = <Screen route={route} place={index === 0 ? 'tabRoot' : 'pushed'} />
    if (index > 0 || route.routeName === PAGE_NAMES.SETTINGS_PAGE) return screen
    const tabBar = (
      <KeyboardHiddenView>
        <MainTabBar />
      </KeyboardHiddenView>
    )
    return (
      <OverBar bar={tabBar}>
        <OffBottomEdge>{screen}</OffBottomEdge>
      </OverBar>
    )
  }

  private renderTab = (tab: TabName) => {
    const isCovered = tab !== this.props.currentTab
    return (
      <Layer key={tab} inactive={isCovered} hidden={isCovered}>
        <SlidingStack
          from="right"
          items={this.props.tabs[tab]}
          renderItem={this.renderTabScreen}
          onSwipeBack={this.swipeBack()}
        />
      </Layer>
    )
  }

  private renderTabs() {
    const tabs = TABS.filter((tab) => this.state.visitedTabs.includes(tab)).map(this.renderTab)
    return deviceInfo.isAndroid ? <Drawer>{tabs}</Drawer> : tabs
  }

  private renderModal({ name, routes }: Modal) {
    const holdsOn = name === 'SELL_MODAL' || topOf(routes).routeName === PAGE_NAMES.CREATE_PROFILE_PAGE
    return (
      <SlidingStack
        from="right"
        items={routes}
        renderItem={(route, index) => <Screen route={route} place={index === 0 ? 'modalRoot' : 'pushed'} />}
        onSwipeBack={holdsOn ? undefined : this.swipeBack()}
      />
    )
  }

  override render() {
    return (
      <SlidingStack<Modal | typeof MAIN_TAB>
        from="bottom"
        items={[MAIN_TAB, ...this.props.modals]}
        renderItem={(level) => ('routes' in level ? this.renderModal(level) : this.renderTabs())}
      />
    )
  }
}

/** Draws the navigation slice: the tabs with their stacks and drawer, and the modals over them. */
export const AppNavigator = connector(Navigator)
