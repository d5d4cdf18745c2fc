import { Component, type ComponentProps, createRef } from 'react'
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import { LONGEST_DESCRIPTION } from '../../../contract/listings/listings'
import { LONGEST_SHOWN_NAME } from '../../../contract/people/nameRules'
import { deviceInfo } from '../../../device/phone/platform'
import { changedTextsOf, editProfileAction } from '../../account/me/editProfileAction'
import { priceOf } from '../../data/records/priceOf'
import { MFText } from '../../i18n/MFText'
import arrow from '../../img/generated/ic_edit_profile_arrow.png'
import { ListingPicture } from '../../messaging/ListingPicture'
import type { ScreenProps } from '../../navigation/screenProps'
import { profileAction } from '../../people/profileAction'
import { getFeaturedProductTypedId } from '../../people/tolvaneUser'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe, getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { textKey } from '../../store/storage/keptTexts'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { FormField } from '../../ui/forms/FormField'
import { KeptText } from '../../ui/forms/KeptText'
import { GuardedPage } from '../../ui/pages/GuardedPage'
import { Icon } from '../../ui/pictures/Icon'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { SaveButton } from '../SaveButton'
import { CoverCameraButton, PICTURE_OVERHANG, Portrait, ShopCover } from '../shop/ShopCover'
import { ShopThemeSection } from '../theme/ShopThemeSection'

const FEATURED_HEIGHT = 65

const connector = connectTo(
  (state) => {
    const featuredTypedId = getFeaturedProductTypedId(state, getMyTypedId(state))
    return {
      form: state.editProfile,
      me: getMe(state),
      isFeaturedKnown: featuredTypedId !== undefined,
      featured: getEntity(state, 'product', featuredTypedId),
    }
  },
  { editProfileAction, profileAction, trackEventAction },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'EditProfilePage'>

type Field = 'fullName' | 'shopName' | 'email' | 'introduction' | 'websiteUrl'

class EditProfile extends Component<Props> {
  private readonly scrollView = createRef<ScrollView>()
  private readonly inputs: Partial<Record<Field, TextInput | null>> = {}
  private readonly tops: Partial<Record<Field, number>> = {}

  override componentDidMount() {
    const { me, isFeaturedKnown, editProfileAction, profileAction, trackEventAction } = this.props
    void editProfileAction.editProfilePageDidMount()
    // My shop loads the featured listing, but the settings lead here without passing it.
    if (me && !isFeaturedKnown) inBackground(() => profileAction.fetchTolvaneUserFeaturedProduct(me.id))
    trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_EDIT_PROFILE)
  }

  private onProfilePicPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.TAKE_PIC_PAGE, {
      mfKeyHintText: 'page.edit_profile.label.capture_your_profile_image',
      backCamera: false,
      circleOverlay: true,
      etVia: 'edit_profile',
      nextPressedCallback: this.props.editProfileAction.onProfilePicTaken,
    })

  private onCoverPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.TAKE_PIC_PAGE, {
      mfKeyHintText: 'page.edit_profile.label.capture_your_profile_cover_image',
      backCamera: true,
      etVia: 'edit_profile_cover',
      nextPressedCallback: this.props.editProfileAction.onProfileCoverPicTaken,
    })

  private onFeaturedPress = () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.CHOOSE_FEATURED_PRODUCT_PAGE)

  private onThemePress = () => this.props.navigationAction.presentModal(PAGE_NAMES.CUSTOMIZE_MY_SHOP_PAGE)

  /** A field that gets the focus moves to the top, out of the keyboard's way. Return leads to `next`, or out. */
  private renderField(field: Field, props: ComponentProps<typeof FormField>, next?: Field) {
    return (
      <View
        style={styles.row}
        onLayout={({ nativeEvent }) => {
          this.tops[field] = nativeEvent.layout.y
        }}
      >
        <FormField
          {...props}
          {...(next && { enterKeyHint: 'next' })}
          ref={(input) => {
            this.inputs[field] = input
          }}
          value={this.props.form[field] ?? ''}
          onFocus={() => this.scrollView.current?.scrollTo({ y: this.tops[field] })}
          onSubmitEditing={
            props.kind === 'prose'
              ? undefined
              : () => (next ? this.inputs[next]?.focus() : this.inputs[field]?.blur())
          }
        />
        <KeptText
          isEdit
          keptAs={textKey('profile', field)}
          text={changedTextsOf(this.props.form)[field] ?? ''}
          onFound={(text) => props.onChangeText?.(text)}
        />
      </View>
    )
  }

  private renderFields() {
    const { editProfileAction: edit } = this.props
    return (
      <>
        {this.renderField(
          'fullName',
          {
            kind: 'name',
            mfKeyLabel: 'page.edit_profile.label.my_name',
            onChangeText: edit.onFullNameTextInputChangeText,
          },
          'email',
        )}
        {this.renderField('shopName', {
          kind: 'title',
          mfKeyLabel: 'page.edit_profile.label.edit_shop_name',
          mfKeyDescription: 'page.edit_profile.label.edit_shop_name.description',
          maxLength: LONGEST_SHOWN_NAME,
          onChangeText: edit.onShopNameTextInputChangeText,
        })}
        {this.renderField(
          'email',
          {
            kind: 'email',
            mfKeyLabel: 'page.edit_profile.label.email',
            mfKeyDescription: 'page.edit_profile.label.email.description',
            onChangeText: edit.onEmailTextInputChangeText,
          },
          'introduction',
        )}
        {this.renderField('introduction', {
          kind: 'prose',
          mfKeyLabel: 'page.edit_profile.label.self_introduction',
          clearButtonMode: 'always',
          maxLength: LONGEST_DESCRIPTION,
          onChangeText: edit.onIntroductionTextInputChangeText,
        })}
        {this.renderField('websiteUrl', {
          kind: 'website',
          mfKeyLabel: 'page.group_add_people.label.website_link',
          mfKeyDescription: 'page.edit_profile.label.website_link.description',
          onChangeText: edit.onWebsiteTextInputChangeText,
          onBlur: () => edit.onBlurWebsiteTextInput(),
        })}
      </>
    )
  }

  private renderFeatured() {
    const { featured } = this.props
    const price = featured && priceOf(featured)
    return (
      <Touchable hasText style={[styles.row, styles.featured]} onPress={this.onFeaturedPress}>
        <View>
          <MFText mfKey="page.edit_profile.label.featured_listing" style={styles.label} />
          <MFText mfKey="page.edit_profile.label.featured_listing.description" style={typography.caption} />
        </View>
        <View style={styles.listing}>
          {featured && <ListingPicture product={featured} size={FEATURED_HEIGHT} />}
          <View style={styles.listingTexts}>
            {featured ? (
              <>
                <MFText preformatted={featured.name} numberOfLines={1} style={styles.listingName} />
                {Boolean(price) && <MFText preformatted={price} style={typography.small} />}
              </>
            ) : (
              <MFText mfKey="page.edit_profile.label.choose_featured_listing" style={typography.body} />
            )}
          </View>
          <Icon source={arrow} />
        </View>
      </Touchable>
    )
  }

  override render() {
    const { form, me, editProfileAction, navigationAction } = this.props
    return (
      <GuardedPage
        mfKeyTitle="page.edit_profile.title"
        isChanged={form.isProfileChanged}
        isBusy={form.isUpdatingProfile}
        onLeave={() => navigationAction.pop()}
        right={
          <SaveButton
            mfKey="verb.done"
            screen={this.props}
            onSave={editProfileAction.onEditProfilePageDonePressed}
          />
        }
      >
        <ScrollView
          ref={this.scrollView}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={deviceInfo.isIOS ? 'interactive' : 'none'}
        >
          <View style={styles.pictures}>
            <ShopCover url={form.profileCoverPic?.url}>
              <CoverCameraButton
                mfKey="page.edit_profile.label.upload_cover_photo"
                onPress={this.onCoverPress}
              />
            </ShopCover>
            <Portrait
              url={form.profilePic?.url}
              mfKeyLabel="page.edit_profile.label.change_picture"
              hasCamera
              onPress={this.onProfilePicPress}
            />
          </View>
          {this.renderFields()}
          {this.renderFeatured()}
          <ShopThemeSection theme={me?.theme} isPlaceholder onPress={this.onThemePress} />
        </ScrollView>
        {form.isUpdatingProfile && <LoadingOverlay />}
      </GuardedPage>
    )
  }
}

/** My name, pictures and texts. The featured listing and the colours are saved on pages of their own. */
export const EditProfilePage = connector(EditProfile)

const styles = StyleSheet.create({
  pictures: { paddingBottom: PICTURE_OVERHANG },
  row: { paddingHorizontal: space.l, paddingTop: space.l },
  featured: { gap: space.s, marginBottom: space.xl },
  label: { ...typography.small, color: color.heading, fontWeight: 'bold' },
  listing: {
    minHeight: FEATURED_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    overflow: 'hidden',
    paddingRight: space.m,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.control,
  },
  listingTexts: { flex: 1, paddingHorizontal: space.m },
  listingName: { ...typography.body, color: color.heading },
})
