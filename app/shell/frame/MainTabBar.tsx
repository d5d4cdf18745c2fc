import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { SafeArea } from '../../../device/screen/screen'
import { requireAuth } from '../../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import chatIcon from '../../img/generated/chat_icon.png'
import feedIcon from '../../img/generated/feed_icon_ios.png'
import searchIcon from '../../img/generated/ic_tab_search.png'
import shopIcon from '../../img/generated/my_shop_icon.png'
import sellIcon from '../../img/generated/sell_item_icon_ios.png'
import { getCurrentTab } from '../../navigation/navigation'
import { changeTab } from '../../navigation/navigationAction'
import type { TabName } from '../../navigation/routes'
import type { Thunk } from '../../store/action'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import {
  ACTION_TAB_CHAT_PRESS,
  ACTION_TAB_FEED_PRESS,
  ACTION_TAB_PROFILE_PRESS,
  ACTION_TAB_SEARCH_PRESS,
} from '../../store/eventNames'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color } from '../../ui/theme'
import { UnreadBadge } from './UnreadBadge'

/** What a tab's root hears when its tab is pressed while it shows; the lists scroll back to the top. */
const PRESSED_AGAIN = {
  [PAGE_NAMES.FEED_PAGE]: ACTION_TAB_FEED_PRESS,
  [PAGE_NAMES.SEARCH_PRODUCT_PAGE]: ACTION_TAB_SEARCH_PRESS,
  [PAGE_NAMES.INBOX_PAGE]: ACTION_TAB_CHAT_PRESS,
  [PAGE_NAMES.PROFILE_PAGE]: ACTION_TAB_PROFILE_PRESS,
} as const satisfies Partial<Record<TabName, string>>

interface Tab {
  name: string
  mfKey: MessageKey
  icon: ImageSourcePropType
  /** A button without a root opens the sell form. */
  root?: keyof typeof PRESSED_AGAIN
  needsLogin?: boolean
}

const TAB_BAR: Tab[] = [
  { name: 'buy', mfKey: 'tab.buy', icon: feedIcon, root: PAGE_NAMES.FEED_PAGE },
  { name: 'search', mfKey: 'tab.search', icon: searchIcon, root: PAGE_NAMES.SEARCH_PRODUCT_PAGE },
  { name: 'sell', mfKey: 'tab.sell', icon: sellIcon, needsLogin: true },
  { name: 'chat', mfKey: 'tab.chats', icon: chatIcon, root: PAGE_NAMES.INBOX_PAGE },
  { name: 'profile', mfKey: 'tab.my_shop', icon: shopIcon, root: PAGE_NAMES.PROFILE_PAGE, needsLogin: true },
]

const pressTab =
  ({ name, root, needsLogin }: Tab): Thunk =>
  (dispatch, getState) => {
    const open = () => {
      if (!root) dispatch(presentSellPageWithLocationRequired({}, 'sell_tab'))
      else if (getCurrentTab(getState()) === root) eventBus.emit(PRESSED_AGAIN[root])
      else dispatch(changeTab(root))
    }
    if (needsLogin) dispatch(requireAuth({ via: `tab:${name}` }, open))
    else open()
  }

function TabButton({ tab, isSelected }: { tab: Tab; isSelected: boolean }) {
  return (
    <Touchable
      hasText
      role="tab"
      aria-selected={isSelected}
      testID={tab.mfKey}
      style={styles.tab}
      onPress={() => store.dispatch(pressTab(tab))}
    >
      <View style={styles.iconArea}>
        <View>
          <Icon source={tab.icon} tintColor={isSelected ? color.brand : '#888888'} />
          {tab.root === PAGE_NAMES.INBOX_PAGE && <UnreadBadge style={styles.badge} />}
        </View>
      </View>
      <MFText
        mfKey={tab.mfKey}
        maxFontSizeMultiplier={1.3}
        style={[styles.label, isSelected && styles.selectedLabel]}
      />
    </Touchable>
  )
}

const connector = connectTo((state) => ({ currentTab: getCurrentTab(state) }))

export const MainTabBar = connector(({ currentTab }: ConnectedProps<typeof connector>) => (
  <SafeArea mode="bottomOnly" skipKeyboardForceinset style={styles.ground}>
    <View role="tablist" style={styles.bar}>
      {TAB_BAR.map((tab) => (
        <TabButton key={tab.name} tab={tab} isSelected={tab.root === currentTab} />
      ))}
    </View>
  </SafeArea>
))

const styles = StyleSheet.create({
  ground: { zIndex: 1, backgroundColor: color.surface },
  bar: { flexDirection: 'row', height: 49, borderTopWidth: 1, borderColor: 'rgba(178, 178, 178, 0.5)' },
  tab: { flex: 1, alignItems: 'center', paddingTop: 2 },
  iconArea: { flex: 1, justifyContent: 'center' },
  badge: { position: 'absolute', top: -3, right: -10 },
  label: { fontSize: 10, marginBottom: 3, color: '#929292' },
  selectedLabel: { color: color.brand, fontWeight: 'bold' },
})
