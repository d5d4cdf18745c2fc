import { useContext } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import backIos from '../../img/generated/back.png'
import backAndroid from '../../img/generated/back_android.png'
import iconTrustSafety from '../../img/generated/ic_trust_safety.png'
import iconInvite from '../../img/generated/icon_invite.png'
import iconMenu from '../../img/generated/menu_btn.png'
import iconClose from '../../img/generated/profile-cancel.png'
import iconSearch from '../../img/generated/search_icon_light_gray.png'
import { openDrawer, pop, push } from '../../navigation/navigationAction'
import { ScreenPlaceContext } from '../../navigation/screenProps'
import { store } from '../../store/currentStore'
import { TOLVANE_NAVBAR_ACTION_FONT_SIZE } from '../../store/vocabulary/layoutSizes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../buttons/IconButton'
import { FittingText } from '../FittingText'
import { Icon } from '../pictures/Icon'
import { Touchable } from '../Touchable'
import { color, radius, space, TOUCH_TARGET } from '../theme'
import { navBarMetrics } from './navBarMetrics'

interface Tinted {
  tintColor?: string
}

interface TextButtonProps extends Tinted {
  mfKey: MessageKey
  mfArgs?: MessageArgs
  disabled?: boolean
  onPress(): void
}

export function NavBarTextButton({
  mfKey,
  mfArgs,
  tintColor = color.text,
  disabled,
  onPress,
}: TextButtonProps) {
  return (
    <Touchable hasText testID={mfKey} disabled={disabled} style={styles.textButton} onPress={() => onPress()}>
      <MFText
        mfKey={mfKey}
        mfArgs={mfArgs}
        // Larger type would leave too little of what stands beside it.
        maxFontSizeMultiplier={1.4}
        style={[styles.buttonText, { color: disabled ? color.iconMuted : tintColor }]}
      />
    </Touchable>
  )
}

export function DrawerButton({ tintColor }: Tinted) {
  const open = () => store.dispatch(openDrawer())
  return (
    <IconButton source={iconMenu} mfKeyLabel="interface.open_menu" tintColor={tintColor} onPress={open} />
  )
}

export function InviteNavBarButton({ onPress }: { onPress(): void }) {
  return <IconButton source={iconInvite} mfKeyLabel="page.inbox.label.invite_friends" onPress={onPress} />
}

export function TrustSafetyNavBarButton({ tintColor }: Tinted) {
  const open = () => store.dispatch(push(PAGE_NAMES.TRUST_SAFETY_PAGE))
  return (
    <IconButton
      source={iconTrustSafety}
      mfKeyLabel="page.settings.label.trust_safety"
      tintColor={tintColor}
      onPress={open}
    />
  )
}

const goBack = () => store.dispatch(pop())

/** The way out of a screen, by where it stands: an arrow, a cross on a modal's first screen, the drawer on a tab's. */
export function LeaveButton({ tintColor, onPress = goBack }: Tinted & { onPress?(): void }) {
  const place = useContext(ScreenPlaceContext)
  if (place === 'tabRoot') return deviceInfo.isAndroid && <DrawerButton tintColor={tintColor} />
  const look =
    place === 'modalRoot'
      ? ({ source: iconClose, mfKeyLabel: 'verb.close' } as const)
      : ({
          source: deviceInfo.select({ ios: backIos, android: backAndroid }),
          mfKeyLabel: 'interface.back',
        } as const)
  return <IconButton {...look} tintColor={tintColor} onPress={() => onPress()} />
}

interface SearchBarButtonProps {
  mfKey: MessageKey
  barStyle?: StyleProp<ViewStyle>
  onPress(): void
}

/** Looks like a search field and leads to one. */
export function SearchBarButton({ mfKey, barStyle, onPress }: SearchBarButtonProps) {
  return (
    <Touchable hasText testID={mfKey} style={styles.searchButton} onPress={() => onPress()}>
      <View style={[styles.searchBar, { height: navBarMetrics.searchBarHeight }, barStyle]}>
        <Icon source={iconSearch} size={14} tintColor={color.textMuted} />
        <FittingText
          mfKey={mfKey}
          mfKeyShort="verb.search"
          fontSize={16}
          smallestFontSize={12}
          maxFontSizeMultiplier={1.4}
          style={styles.searchText}
        />
      </View>
    </Touchable>
  )
}

const styles = StyleSheet.create({
  textButton: { height: TOUCH_TARGET, paddingHorizontal: space.m, justifyContent: 'center' },
  buttonText: { fontSize: TOLVANE_NAVBAR_ACTION_FONT_SIZE },
  searchButton: { flex: 1, height: TOUCH_TARGET, marginHorizontal: space.xs, justifyContent: 'center' },
  searchBar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    paddingHorizontal: space.s,
    borderRadius: radius.control,
    backgroundColor: color.placeholder,
  },
  searchText: { color: color.textMuted },
})
