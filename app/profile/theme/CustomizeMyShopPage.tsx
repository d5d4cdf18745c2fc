import { Component } from 'react'
import { ScrollView } from 'react-native'
import type { ShopTheme } from '../../../contract/people/peopleRecords'
import { updateTheme } from '../../account/me/shopTheme'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe } from '../../store/currentUser'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { SaveButton } from '../SaveButton'
import { ProfileHeaderInfo } from '../shop/ProfileHeaderInfo'
import { ProfileTabBar } from '../shop/ProfileTabBar'
import { ShopPage } from '../shop/ShopPage'
import { shopColorsOf, type ThemeKey } from '../shop/shopColors'
import { SHOP_THEME_DEFAULTS } from './palette'
import { ShopThemeSection } from './ShopThemeSection'

/** The tabs stay in sight while their colours, at the end of the list, are chosen. */
const STICKY_TABS = [1]

const connector = connectTo((state) => ({ me: getMe(state) }), { privUserAction: { updateTheme } })

type Props = ConnectedProps<typeof connector> & ScreenProps<'CustomizeMyShopPage'>

interface State {
  theme: ShopTheme
}

class CustomizeMyShop extends Component<Props, State> {
  override state: State = { theme: this.props.me?.theme ?? SHOP_THEME_DEFAULTS }

  private onColorChange = (key: ThemeKey, color: string) =>
    this.setState(({ theme }) => ({ theme: { ...theme, [key]: color } }))

  private onResetAllPress = () => this.setState({ theme: SHOP_THEME_DEFAULTS })

  private onSave = () => this.props.privUserAction.updateTheme({ theme: this.state.theme })

  override render() {
    const { me, isScreenActive, navigationAction } = this.props
    const { theme } = this.state
    const colors = shopColorsOf(theme)
    const tone = colors.navigation_bar_text
    return (
      <ShopPage
        user={me}
        isMe
        colors={colors}
        isScreenActive={isScreenActive}
        left={<NavBarTextButton mfKey="verb.cancel" tintColor={tone} onPress={navigationAction.pop} />}
        right={<SaveButton mfKey="verb.save" tintColor={tone} screen={this.props} onSave={this.onSave} />}
      >
        {me && (
          <ScrollView stickyHeaderIndices={STICKY_TABS}>
            <ProfileHeaderInfo
              user={me}
              colors={colors}
              isMyProfile
              showSearchAlertButton={false}
              showEditMyShopButton={false}
            />
            <ProfileTabBar user={me} colors={colors} />
            <ShopThemeSection
              theme={theme}
              defaultTheme={SHOP_THEME_DEFAULTS}
              onColorChange={this.onColorChange}
              onResetAllPress={this.onResetAllPress}
            />
          </ScrollView>
        )}
      </ShopPage>
    )
  }
}

/** My shop as it would look, above its colours. Nothing is kept before Save. */
export const CustomizeMyShopPage = connector(CustomizeMyShop)
