import { Component, createRef } from 'react'
import { Image, type ImageSourcePropType, StyleSheet, type TextInput, View } from 'react-native'
import type { LatLng, TypedId } from '../../../contract/values'
import { uuid } from '../../../device/core/ids'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { Keyboard } from '../../../device/screen/keyboard'
import type { LocalPicture } from '../../account/me/ownPictures'
import { InitialFocus } from '../../account/signIn/InitialFocus'
import { MFText } from '../../i18n/MFText'
import { MFTextInput } from '../../i18n/MFTextInput'
import { type MessageKey, translate } from '../../i18n/translate'
import iconCamera from '../../img/generated/ic_new_group_take_photo.png'
import iconCameraWhite from '../../img/generated/ic_new_group_take_photo_white.png'
import iconArrow from '../../img/generated/icon_chevron_right.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { forgetText, keptTexts, textKey } from '../../store/storage/keptTexts'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { FormPage } from '../../ui/forms/FormPage'
import { formStyles } from '../../ui/forms/formRows'
import { KeptText } from '../../ui/forms/KeptText'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import { showGroupLanding } from '../showGroupLanding'
import { createGroup } from '../state/groupDetails'
import { tagGroupFinished } from './creationEvents'
import { type GroupLocation, placeNameOf } from './GroupSetLocationPage'
import { showPrivacyPanel } from './PrivacyPanel'

declare module '../../navigation/routes' {
  interface RouteParams {
    NewGroupPage: {
      /** Stands in the field as its placeholder, and is the name unless another is typed. */
      initialGroupName?: string
      initialGroupImage?: ImageSourcePropType
      initialIsPublicGroup?: boolean
      /** Hides the choice of privacy and location. */
      hideOptions?: boolean
      productTypedId?: TypedId<'product'>
      mfKeyTitle?: MessageKey
      /** Runs in place of closing the modal when the page of invitations is left, by either button. */
      onInviteNavBarLeftButtonPress?(isPublic: boolean): void
    }
  }
}

const LONGEST_NAME = 500
const PICTURE = 64
const NAME_LABEL = 'page.new_group.group_name.textinput.placeholder'
const PHOTO_HINT = 'page.new_group.take_group_photo.hint'

const connector = connectTo((state) => ({ here: getLastKnownGeolocation(state) }), {
  alertAction,
  actions: { createGroup, forgetText, tagEvent, tagGroupFinished, showGroupLanding },
})

type Props = ConnectedProps<typeof connector> & ScreenProps<'NewGroupPage'>

interface State {
  typedName: string
  photo: LocalPicture | null
  isPublic: boolean
  location: LatLng | null
  locationName: string | null
  isBusy: boolean
}

const OptionRow = ({
  mfKey,
  value,
  onPress,
}: {
  mfKey: MessageKey
  value: string | null
  onPress(): void
}) => (
  <Touchable hasText feedback="highlight" style={styles.option} onPress={() => onPress()}>
    <View style={styles.texts}>
      <MFText mfKey={mfKey} style={typography.body} />
      <MFText preformatted={value} style={styles.value} />
    </View>
    <Icon source={iconArrow} />
  </Touchable>
)

class NewGroup extends Component<Props, State> {
  override state: State = {
    typedName: '',
    photo: null,
    isPublic: this.props.initialIsPublicGroup ?? true,
    location: this.props.here,
    locationName: null,
    isBusy: false,
  }
  private readonly nameField = createRef<TextInput>()
  private readonly keptAs = textKey('newGroup', this.props.productTypedId, this.props.initialGroupName)
  private draftId = uuid()
  /** The name of the first location, which Next may have to wait for. */
  private firstPlaceName?: Promise<string | null>

  override componentDidMount() {
    const { location } = this.state
    if (!location) return
    this.firstPlaceName = placeNameOf(location)
    void this.firstPlaceName.then((locationName) =>
      this.setState((now) => (now.location === location ? { locationName } : null)),
    )
  }

  private get name() {
    return this.state.typedName.trim() || this.props.initialGroupName
  }

  private onChangeName = (text: string) =>
    this.setState({ typedName: [...text].slice(0, LONGEST_NAME).join('') })

  private askForName = () => {
    if (!this.state.typedName) runAfterInteractions(() => this.nameField.current?.focus())
  }

  private onPressPicture = () =>
    this.props.navigationAction.push(PAGE_NAMES.TAKE_PIC_PAGE, {
      mfKeyHintText: PHOTO_HINT,
      etVia: 'group_image',
      nextPressedCallback: (photo) => this.setState({ photo }, this.askForName),
      backPressedCallback: this.askForName,
    })

  private onPressPrivacy = () => {
    Keyboard.dismiss()
    showPrivacyPanel(this.state.isPublic, (isPublic) => this.setState({ isPublic }))
  }

  private onPressLocation = () =>
    this.props.navigationAction.push(PAGE_NAMES.GROUP_SET_LOCATION_PAGE, {
      initialLocation: this.state.location,
      onPressSetGroupLocation: ({ location, locationName }: GroupLocation) => {
        this.firstPlaceName = undefined
        this.setState({ location, locationName })
      },
    })

  private onNext = () => {
    const { alertAction, isScreenActive } = this.props
    const { name } = this
    if (this.state.isBusy || !isScreenActive) return
    if (!name) alertAction.ok({ mfKeyContent: 'page.new_group.alert.invalid_group_name' })
    else if (name.length > LONGEST_NAME)
      alertAction.ok({
        mfKeyContent: 'page.new_group.alert.group_name_too_long',
        mfArgsContent: { NUM: LONGEST_NAME },
      })
    else return this.create(name)
  }

  private create(name: string) {
    const { actions, initialGroupImage, productTypedId, navigationAction } = this.props
    const { photo, isPublic, location, locationName } = this.state
    const geolocation = location ?? this.props.here
    Keyboard.dismiss()
    actions.tagEvent(TRACKING_EVENTS.EVENT_USER_INPUT_GROUP_INFO)
    const sentAs = `${this.keptAs}:sent`
    const create = async () => {
      if (!geolocation) throw new Error('A group needs a place')
      // An earlier form may have sent this name and lost the answer. The same id then goes out again, so that no second
      // group is made.
      const sent = (await keptTexts.get(sentAs)) ?? ''
      const [draftId = ''] = sent.split(' ')
      if (sent === `${draftId} ${name}`) this.draftId = draftId
      await keptTexts.keep(sentAs, `${this.draftId} ${name}`)
      const group = await actions.createGroup({
        draftId: this.draftId,
        ...(photo || !initialGroupImage
          ? { image: photo }
          : { image: initialGroupImage, isPrefillImage: true }),
        name,
        description: translate('page.create_group.label.default_description'),
        locationName: locationName ?? (await this.firstPlaceName) ?? '',
        geolocation,
        isPublic,
        productTypedId,
      })
      actions.forgetText(this.keptAs)
      actions.forgetText(sentAs)
      const finish = () => this.finish(isPublic)
      navigationAction.push(PAGE_NAMES.GROUP_INVITE_PAGE, {
        groupTypedId: group.id,
        onNavBarLeftButtonPress: finish,
        onNavBarRightButtonPress: finish,
      })
    }
    return whileBusy(this, 'isBusy', create, { mfKeyContent: 'page.new_group.alert.cannot_create_group' })
  }

  private finish(isPublic: boolean) {
    const { onInviteNavBarLeftButtonPress, navigationAction, actions } = this.props
    if (onInviteNavBarLeftButtonPress) return onInviteNavBarLeftButtonPress(isPublic)
    navigationAction.dismissModal()
    void runAfterInteractions(actions.showGroupLanding)
    actions.tagGroupFinished(isPublic)
  }

  private renderPicture() {
    const { photo } = this.state
    const { initialGroupImage } = this.props
    if (photo)
      return (
        <CustomImage isLocalImage source={{ uri: photo.url }} resizeMode="cover" style={styles.picture} />
      )
    if (!initialGroupImage) return <Icon source={iconCamera} />
    return (
      <>
        <Image aria-hidden source={initialGroupImage} resizeMode="cover" style={styles.picture} />
        <View style={[styles.picture, styles.tint]}>
          <Icon source={iconCameraWhite} />
        </View>
      </>
    )
  }

  private renderOptions() {
    const { isPublic, locationName } = this.state
    return (
      <View style={styles.card}>
        <OptionRow
          mfKey="page.new_group.privacy_button.title"
          value={translate(`group.privacy.${isPublic ? 'public' : 'private'}_group`)}
          onPress={this.onPressPrivacy}
        />
        <View style={styles.rule} />
        <OptionRow
          mfKey="page.new_group.group_location_button.title"
          value={locationName}
          onPress={this.onPressLocation}
        />
      </View>
    )
  }

  override render() {
    const { mfKeyTitle = 'page.new_group.title', initialGroupName, hideOptions } = this.props
    const { typedName, isBusy } = this.state
    return (
      <FormPage
        mfKeyTitle={mfKeyTitle}
        right={<NavBarTextButton mfKey="adjective.next" onPress={this.onNext} />}
        footer={<Button mfKey="adjective.next" onPress={this.onNext} />}
        isBlocked={isBusy}
        style={styles.ground}
      >
        <View style={[styles.card, styles.identity]}>
          <Touchable mfKeyLabel={PHOTO_HINT} style={styles.picture} onPress={this.onPressPicture}>
            {this.renderPicture()}
          </Touchable>
          <MFTextInput
            ref={this.nameField}
            aria-label={translate(NAME_LABEL)}
            placeholder={initialGroupName}
            mfKeyPlaceholder={NAME_LABEL}
            placeholderTextColor={color.iconMuted}
            autoCapitalize="words"
            selectionColor={color.brand}
            underlineColorAndroid="transparent"
            value={typedName}
            style={[formStyles.bareInput, formStyles.underline, styles.name]}
            onChangeText={this.onChangeName}
          />
          <KeptText keptAs={this.keptAs} text={typedName} onFound={this.onChangeName} />
          <InitialFocus input={this.nameField} />
        </View>
        {!hideOptions && this.renderOptions()}
        <MFText mfKey="page.new_group.description" style={styles.description} />
        {isBusy && <BackButtonBlock />}
      </FormPage>
    )
  }
}

/** The form that founds a group, or a team. The page of invitations follows it in the same modal. */
export const NewGroupPage = connector(NewGroup)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.ground },
  card: { borderRadius: radius.card, overflow: 'hidden', backgroundColor: color.surface },
  identity: { flexDirection: 'row', alignItems: 'center', gap: space.l, padding: space.l },
  picture: { width: PICTURE, height: PICTURE, borderRadius: PICTURE / 2, overflow: 'hidden' },
  tint: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.scrim,
  },
  name: { flex: 1, height: 40, fontSize: typography.body.fontSize, color: color.heading },
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    padding: space.l,
    paddingRight: space.s,
    outlineOffset: -2,
  },
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
  value: { ...typography.body, marginLeft: 'auto', color: color.textMuted, textAlign: 'right' },
  rule: { height: 1, marginLeft: space.l, backgroundColor: color.hairline },
  description: { ...typography.small, color: color.textMuted, textAlign: 'center' },
})
