import { color } from '../../store/vocabulary/colors'
import { appIcon, logoMark, logoStencil } from '../marks'
import { icon, type PictureTable, stack, svg } from '../recipes'

const drawer = { color: color.textMuted, stroke: 1.8 }
const tab = { stroke: 1.8 }

// biome-ignore format: one row a line
export const shell: PictureTable = {
  logo: logoMark(96),
  logo_white: logoMark(96, color.onBrand, color.brand),
  app_icon: appIcon(80, 18),
  launcher_icon: appIcon(342, 0),
  launcher_foreground: stack(svg(342, ''), logoMark(170, color.onBrand, color.brand)),
  notification_icon: logoStencil(96),
  back: icon('chevron-left', 26),
  back_android: icon('arrow-left', 24),
  menu_btn: icon('menu', 24),
  'profile-cancel': icon('x', 24),
  'profile-tools': icon('ellipsis-vertical', 24),
  icon_invite: icon('user-plus', 24),
  feed_icon_ios: icon('house', [29, 26], tab),
  ic_tab_search: icon('search', [24, 23], tab),
  sell_item_icon_ios: icon('camera', [32, 26], tab),
  chat_icon: icon('message-circle', [29, 26], tab),
  my_shop_icon: icon('store', [27, 23], tab),
  icon_android_drawer_feed_inactive: icon('house', 24, drawer),
  icon_android_drawer_sell_inactive: icon('camera', 24, drawer),
  icon_android_drawer_inbox_inactive: icon('message-circle', 24, drawer),
  icon_android_drawer_profile_inactive: icon('store', 24, drawer),
  icon_android_drawer_search_inactive: icon('search', 24, drawer),
  icon_android_drawer_settings_inactive: icon('settings', 24, drawer),
  icon_android_drawer_feedback_inactive: icon('life-buoy', 24, drawer),
}
