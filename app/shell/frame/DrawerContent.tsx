import { type ImageSourcePropType, ScrollView, StyleSheet } from 'react-native'
import { SafeArea } from '../../../device/screen/screen'
import { requireAuth } from '../../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { gotoSupportChatPage } from '../../deal/chats/supportChat'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import feedIcon from '../../img/generated/icon_android_drawer_feed_inactive.png'
import helpIcon from '../../img/generated/icon_android_drawer_feedback_inactive.png'
import inboxIcon from '../../img/generated/icon_android_drawer_inbox_inactive.png'
import profileIcon from '../../img/generated/icon_android_drawer_profile_inactive.png'
import searchIcon from '../../img/generated/icon_android_drawer_search_inactive.png'
import sellIcon from '../../img/generated/icon_android_drawer_sell_inactive.png'
import settingsIcon from '../../img/generated/icon_android_drawer_settings_inactive.png'
import { getCurrentTab } from '../../navigation/navigation'
import { changeTab, closeDrawer, push } from '../../navigation/navigationAction'
import type { TabName } from '../../navigation/routes'
import type { Thunk } from '../../store/action'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getMe, isLoggedIn } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { Touchable } from '../../ui/Touchable'
import { color } from '../../ui/theme'
import { UnreadBadge } from './UnreadBadge'

interface Row {
  mfKey: MessageKey
  icon: ImageSourcePropType
  /** The tab that it selects, or what it does instead. */
  opens: TabName | (() => Thunk)
  needsLogin?: boolean
}

const PROFILE_ROW: Row = {
  mfKey: 'noun.profile',
  icon: profileIcon,
  opens: PAGE_NAMES.PROFILE_PAGE,
  needsLogin: true,
}

const ROWS: Row[] = [
  { mfKey: 'tab.buy', icon: feedIcon, opens: PAGE_NAMES.FEED_PAGE },
  {
    mfKey: 'tab.sell',
    icon: sellIcon,
    opens: () => presentSellPageWithLocationRequired({}, 'drawer'),
    needsLogin: true,
  },
  { mfKey: 'tab.chats', icon: inboxIcon, opens: PAGE_NAMES.INBOX_PAGE },
  PROFILE_ROW,
  { mfKey: 'term.search_and_alerts', icon: searchIcon, opens: PAGE_NAMES.SEARCH_PRODUCT_PAGE },
  { mfKey: 'noun.settings', icon: settingsIcon, opens: PAGE_NAMES.SETTINGS_PAGE },
  { mfKey: 'noun.help', icon: helpIcon, opens: gotoSupportChatPage },
]

if (__DEV__)
  ROWS.push({
    mfKey: 'interface.widgets',
    icon: settingsIcon,
    opens: () => push(PAGE_NAMES.WIDGET_GALLERY_PAGE),
  })

function press({ mfKey, opens, needsLogin }: Row, via = `drawer:${mfKey}`) {
  const open = () => store.dispatch(typeof opens === 'string' ? changeTab(opens) : opens())
  store.dispatch(closeDrawer())
  return needsLogin ? store.dispatch(requireAuth({ via }, open)) : open()
}

function DrawerRow({ row, active }: { row: Row; active: boolean }) {
  return (
    <Touchable
      hasText
      feedback="highlight"
      aria-current={active && 'page'}
      style={[styles.row, active && styles.activeRow]}
      onPress={() => press(row)}
    >
      <Icon source={row.icon} size={24} tintColor={active ? color.brand : undefined} />
      <MFText mfKey={row.mfKey} style={[styles.label, active && styles.activeLabel]} />
      {row.opens === PAGE_NAMES.INBOX_PAGE && <UnreadBadge style={styles.badge} />}
    </Touchable>
  )
}

const LOG_IN = 'page.settings.label.log_in'

const connector = connectTo((state) => ({
  currentTab: getCurrentTab(state),
  me: isLoggedIn(state) ? getMe(state) : null,
}))

export const DrawerContent = connector(({ currentTab, me }: ConnectedProps<typeof connector>) => (
  <SafeArea style={styles.drawer}>
    <ScrollView role="navigation">
      <Touchable
        mfKeyLabel={me ? 'tab.my_shop' : LOG_IN}
        feedback="none"
        style={styles.header}
        onPress={() => press(PROFILE_ROW, 'drawer:profilepic')}
      >
        <ProfileImage source={{ uri: me?.profilePic?.url }} style={styles.picture} />
        <MFText
          preformatted={me ? me.displayFullName : translate(LOG_IN)}
          numberOfLines={1}
          style={styles.name}
        />
      </Touchable>
      {ROWS.map((row) => (
        <DrawerRow key={row.mfKey} row={row} active={row.opens === currentTab} />
      ))}
    </ScrollView>
  </SafeArea>
))

const styles = StyleSheet.create({
  drawer: { flex: 1 },
  header: { height: 172, paddingTop: 40, paddingLeft: 16, paddingRight: 5 },
  picture: { width: 64, height: 64, borderRadius: 32 },
  name: { marginTop: 24, fontSize: 14, lineHeight: 28, color: color.brandText, fontWeight: 'bold' },
  row: { height: 50, flexDirection: 'row', alignItems: 'center', paddingLeft: 20 },
  activeRow: { backgroundColor: color.brandSoft },
  label: { marginLeft: 30, fontSize: 17, color: color.text },
  activeLabel: { color: color.brandText, fontWeight: 'bold' },
  badge: { marginLeft: 20 },
})
