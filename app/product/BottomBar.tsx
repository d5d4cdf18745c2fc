import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import {
  AuthenticatedTolvaneGlowingButton,
  UsernameNeededTolvaneGlowingButton,
} from '../account/gates/gatedControls'
import { getIsLiked } from '../deal/likes'
import type { ProductAndChatProps } from '../deal/listing/withProductAndChatLogic'
import {
  AuthenticatedMessageTemplateList,
  UsernameNeededMessageTemplateList,
} from '../deal/templates/MessageTemplateList'
import type { MessageKey } from '../i18n/translate'
import iconChat from '../img/generated/ic_item_chat.png'
import iconChatDark from '../img/generated/ic_item_chat_dark.png'
import iconSmiley from '../img/generated/ic_item_smiley.png'
import { BoostedCountdownButton } from '../promotion/BoostedCountdownButton'
import { getCanBoostNow, getRunningPromotion } from '../promotion/productPromotion'
import { type ConnectedProps, connectTo } from '../store/connect'
import { color, radius, space, TOUCH_TARGET, typography } from '../ui/theme'
import { LikeButton } from './content/LikeButton'
import { detailAction } from './detailAction'
import { getShouldRenderMessageTemplateList } from './pageRules'

const whenBoostable = connectTo((state, { productTypedId }: { productTypedId: TypedId<'product'> }) => ({
  isShown: getRunningPromotion(state, productTypedId) !== null || getCanBoostNow(state, productTypedId),
}))

/** The running boost, or the offer of one. */
export const OwnerBar = whenBoostable(
  ({ productTypedId, isShown }: { productTypedId: TypedId<'product'>; isShown: boolean }) =>
    isShown && (
      <View style={styles.strip}>
        <BoostedCountdownButton productTypedId={productTypedId} style={styles.boost} />
      </View>
    ),
)

interface OwnProps {
  listing: ProductAndChatProps
  canOffer: boolean
  onPressHiButton(): void
  onPressBlocked(): void
  onPressMessageTemplate(mfKey: MessageKey): void
  onPressOffer(): void
}

const connector = connectTo(
  (state, { listing }: OwnProps) => ({
    abTestHiButton: state.abTest.abTestHiButton,
    isAnonymousUserChatSupported: state.app.isAnonymousUserChatSupported,
    isProductLikedByMe: getIsLiked(state, listing.productTypedId),
  }),
  { detailAction },
)

function Bar({
  listing,
  canOffer,
  isAnonymousUserChatSupported,
  ...bar
}: OwnProps & ConnectedProps<typeof connector>) {
  const [GatedButton, Templates] = isAnonymousUserChatSupported
    ? [UsernameNeededTolvaneGlowingButton, UsernameNeededMessageTemplateList]
    : [AuthenticatedTolvaneGlowingButton, AuthenticatedMessageTemplateList]
  const context = { seller: listing.productOwner }
  const hasChatted = Boolean(listing.topic?.first_message_id)
  const chatButton = {
    context,
    inlineIconPosition: 'left',
    inlineIconStyle: styles.chatIcon,
    iconSource: hasChatted ? undefined : iconSmiley,
    iconPosition: 'right',
    iconWidth: 22,
    iconPadding: 6,
    onPress: bar.onPressHiButton,
  } as const

  const renderHiButton = () => (
    <GatedButton
      {...chatButton}
      via="productdetails:hi-button"
      noGlow={false}
      mfKey={`page.product_details.label.${hasChatted ? 'message_someone' : 'hi'}`}
      mfArgs={{ NAME: listing.productOwner?.display_first_name }}
      inlineIconSource={iconChat}
      disabled={listing.isThemBlocked || listing.isBlockedByThem}
      disabledColor={color.iconMuted}
      style={styles.button}
      textStyle={hasChatted ? styles.title : styles.largeTitle}
      onDisabledPress={bar.onPressBlocked}
    />
  )

  const renderLikeChatOffer = () => (
    <>
      <LikeButton
        isLiked={bar.isProductLikedByMe}
        iconSize={24}
        style={styles.outlined}
        onPress={() =>
          bar.detailAction.toggleLike(listing.productTypedId, 'like-button', { via: 'productdetails:like' })
        }
      />
      <GatedButton
        {...chatButton}
        via="productdetails:chat-button"
        mfKey={`page.product_details.label.${hasChatted ? 'message' : 'hi'}`}
        inlineIconSource={canOffer ? iconChatDark : iconChat}
        style={[styles.button, canOffer && styles.outlined]}
        textStyle={[styles.title, canOffer && styles.darkTitle]}
      />
      {canOffer && (
        <GatedButton
          context={context}
          via="productdetails:offer"
          mfKey="page.product_details.label.make_offer"
          style={styles.button}
          textStyle={styles.title}
          onPress={bar.onPressOffer}
        />
      )}
    </>
  )

  return (
    // From the bottom up, so that a key reaches the main action before the many ready messages.
    <View style={[styles.strip, styles.bottomUp]}>
      <View style={styles.buttons}>
        {bar.abTestHiButton === 'hi-button' ? renderHiButton() : renderLikeChatOffer()}
      </View>
      {getShouldRenderMessageTemplateList(listing) && (
        <Templates
          via="productdetails:message-template"
          messageRole="buyer"
          context={context}
          style={styles.templates}
          onPressMessageTemplate={bar.onPressMessageTemplate}
        />
      )}
    </View>
  )
}

/** What somebody who does not own the listing can do about it. */
export const VisitorBar = connector(Bar)

const styles = StyleSheet.create({
  strip: { borderTopWidth: 1, borderColor: color.hairline, backgroundColor: color.surface },
  boost: { marginHorizontal: space.m, marginVertical: space.s },
  bottomUp: { flexDirection: 'column-reverse' },
  templates: { marginTop: 2, marginBottom: -6 },
  // Equally wide while their texts fit; enlarged ones take a second row.
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
  },
  button: { flexGrow: 1, flexShrink: 1, minWidth: '38%', minHeight: TOUCH_TARGET, boxShadow: 'none' },
  outlined: {
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.control,
    backgroundColor: color.surface,
  },
  chatIcon: { marginRight: space.s },
  title: { fontSize: typography.body.fontSize },
  largeTitle: { fontSize: typography.title.fontSize },
  darkTitle: { color: color.text },
})
