import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { deviceInfo } from '../../../device/phone/platform'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { PaypalBenefitsView } from '../../deal/payPal/PaypalBenefitsView'
import { PAYPAL_SETTINGS_IN_APP_LINK } from '../../i18n/linkTargets'
import { MFText } from '../../i18n/MFText'
import iconDropDown from '../../img/generated/drop_down_icon.png'
import { push } from '../../navigation/navigationAction'
import { store } from '../../store/currentStore'
import { PRODUCT_THUMNAIL_SIZE } from '../../store/vocabulary/layoutSizes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { cellStyles } from './cellStyles'
import { SimilarListingTags, Tag } from './SimilarListingTags'
import { type Reading, type SystemMessageFacts, thumbnailsOf } from './systemMessages'

interface Props {
  reading: Reading
  facts: SystemMessageFacts
}

function openLink(url: string) {
  if (url === PAYPAL_SETTINGS_IN_APP_LINK) store.dispatch(push(PAGE_NAMES.PAYPAL_SETTINGS_PAGE))
  else void InAppBrowser.show({ url })
}

const startSelling = () => store.dispatch(presentSellPageWithLocationRequired({}, 'message_reminder'))
const openBuildTab = () => store.dispatch(push(PAGE_NAMES.BUILD_TAB_PAGE))
const linkStyle = (label: string) => [cellStyles.link, label === 'Activity' && { color: color.brandText }]

function NextStep({ reading: { type }, facts: { viewer, product } }: Props) {
  if (type === 'system:thanks_using_tolvane')
    return <Tag mfKey="page.chat.button.thanks_using_tolvane.tap_to_help" onPress={openBuildTab} />
  if (type !== 'system:snoozed_reminder') return null
  if (viewer === 'seller')
    return <Tag mfKey="page.chat.button.snoozed_reminder.add_item" onPress={startSelling} />
  return product && <SimilarListingTags productTypedId={product.id} />
}

/** Closed at first: the whole list would push what it belongs to off the screen. But sellers always see what it costs. */
function Benefits({ reading, facts: { message, viewer } }: Props) {
  const [isOpen, setOpen] = useState(false)
  if (viewer === 'member') return null
  const feeString = `${message.content}%`
  return (
    <View style={[cellStyles.sheet, styles.card, styles.benefits]}>
      <Touchable
        hasText
        aria-expanded={isOpen}
        hitSlop={space.m}
        style={styles.benefitsHead}
        onPress={() => setOpen(!isOpen)}
      >
        <MFText preformatted={reading.label} style={styles.label} />
        <Icon source={iconDropDown} style={isOpen && styles.turned} />
      </Touchable>
      {!isOpen && viewer === 'seller' && (
        <MFText
          parseLink
          mfKey="view.payment_method.paypal_fee.seller"
          mfArgs={{ FEE_STRING: feeString }}
          style={typography.small}
          linkStyle={cellStyles.link}
          onPressLink={openLink}
        />
      )}
      {isOpen && (
        <PaypalBenefitsView
          myRole={viewer}
          feeString={feeString}
          hideProtection={!message.isShipping}
          transactionMethod={message.isShipping ? 'shipping' : 'face_to_face'}
          isSmallScreen={deviceInfo.isSmallScreen}
          onPressLink={openLink}
        />
      )}
    </View>
  )
}

function Note({ reading: { mfKeyBody, mfArgs, quotation }, facts }: Props) {
  const thumbnails = thumbnailsOf(facts.message.image_data)
  return (
    <View style={cellStyles.notice}>
      <MFText mfKey={mfKeyBody} mfArgs={mfArgs} style={cellStyles.noticeText} />
      {quotation && <MFText preformatted={quotation} style={[cellStyles.noticeText, styles.quotation]} />}
      {thumbnails.length > 0 && (
        <View style={styles.thumbnails}>
          {[...new Set(thumbnails)].map((url) => (
            <CustomImage
              key={url}
              source={{ uri: convertUrlForImageOptimization(url, PRODUCT_THUMNAIL_SIZE) }}
              resizeMode="cover"
              style={styles.thumbnail}
            />
          ))}
        </View>
      )}
    </View>
  )
}

/** A step of a deal, a change of the listing, or somebody's coming or going. */
export function SystemCell(props: Props) {
  const { reading } = props
  if (reading.form === 'benefits') return <Benefits {...props} />
  if (reading.form !== 'card') return <Note {...props} />
  const { picture, label, mfKeyBody, mfArgs, quotation } = reading
  return (
    <View style={[cellStyles.sheet, styles.card]}>
      <Icon source={picture} />
      <View style={styles.words}>
        {label !== '' && <MFText preformatted={label} style={styles.label} />}
        {mfKeyBody && (
          <MFText
            parseLink
            mfKey={mfKeyBody}
            mfArgs={mfArgs}
            style={typography.small}
            linkStyle={linkStyle}
            onPressLink={openLink}
          />
        )}
        {quotation && <MFText preformatted={quotation} style={[typography.small, styles.quotation]} />}
        <NextStep {...props} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: space.m,
    marginHorizontal: space.m,
    marginBottom: space.s,
    marginTop: space.xs,
    padding: space.m,
  },
  benefits: { flexDirection: 'column' },
  benefitsHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  turned: { transform: [{ rotate: '180deg' }] },
  words: { flex: 1, justifyContent: 'center', gap: space.xs },
  label: { ...typography.small, fontWeight: 'bold', color: color.heading },
  quotation: { fontStyle: 'italic', color: color.text },
  thumbnails: { flexDirection: 'row', gap: space.xs, paddingVertical: space.xs },
  thumbnail: { width: 56, height: 56, borderRadius: radius.control, overflow: 'hidden' },
})
