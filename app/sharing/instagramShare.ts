import { type TypedId, toLatLng } from '../../contract/values'
import { InstagramModule } from '../../device/outside/share'
import { TolvaneApplication } from '../../device/phone/application'
import { PermissionModule } from '../../device/phone/permissions'
import { fetchDetailedLocation } from '../data/appLevel/geolocationAction'
import { pictureOnDevice } from '../data/road/pictureOnDevice'
import { formatPriceWithLocalizationAware } from '../i18n/numbers'
import { type MessageKey, translate } from '../i18n/translate'
import type { AsyncThunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { storage } from '../store/storage/storage'
import { MAX_NO_OF_LOCATION_HASHTAG } from '../store/vocabulary/limits'

const MARKETING_HASHTAGS = '#forsale #buylocal #reuse #sustainable'

export const formatTextForHashTag = (text: string) =>
  text.replace(/[<>!@#$%^&*,"'[\]{}\-+=:;/. ]/g, '').toLowerCase()

type Address = Partial<
  Record<'route' | 'postalCode' | 'neighborhood' | 'sublocality' | 'locality', string | null>
>

function locationTags({ route, postalCode, neighborhood, sublocality, locality }: Address): string[] {
  const tagOf = (text?: string | null) => formatTextForHashTag(text ?? '')
  const district = tagOf(postalCode?.split(' ')[0]).toUpperCase()
  return [...new Set([tagOf(route), district, ...[neighborhood, sublocality, locality].map(tagOf)])]
    .filter(Boolean)
    .slice(0, MAX_NO_OF_LOCATION_HASHTAG)
}

interface CaptionFacts {
  productName: string
  isMyProduct: boolean
  productFormattedPrice: string
  productCategoryName: string
  address: Address
  /** Tolvane's own name on Instagram. */
  handle: string
}

export function generateProductCaption(facts: CaptionFacts): string {
  const tags = [...locationTags(facts.address), formatTextForHashTag(facts.productCategoryName)]
  return [
    translate(`view.share.instagram.${facts.isMyProduct ? 'my_item' : 'others_item'}`, {
      NAME: facts.productName,
      PRICE: facts.productFormattedPrice,
    }),
    translate('view.share.instagram.static', { NAME: facts.handle }),
    ...tags.filter(Boolean).map((tag) => `#${tag}`),
    MARKETING_HASHTAGS,
  ].join(' ')
}

/** Instagram takes no text from other apps, so the person is told to paste it. Resolves when they go on. */
export const explainPasting =
  (mfKeyContent: MessageKey): AsyncThunk =>
  (dispatch) =>
    new Promise((callback) =>
      dispatch(
        alertAction.two({
          mfKeyTitle: 'view.share.instagram.alert.title',
          mfKeyContent,
          positive: { mfKey: 'view.share.instagram.alert.button', callback },
        }),
      ),
    )

export const maySavePictures = (): AsyncThunk<boolean> => async (dispatch) => {
  const known = await PermissionModule.checkIsWriteGalleryPermissionGranted()
  const { writeGallery } =
    known.writeGallery === PermissionModule.PERMISSION_NOT_KNOW
      ? await PermissionModule.requestWriteGalleryPermission()
      : known
  if (writeGallery === PermissionModule.PERMISSION_NEVER_ASK_AGAIN) {
    const positive = { callback: () => PermissionModule.goToApplicationSettings() }
    dispatch(alertAction.settingsCancel({ mfKeyContent: 'permission.photo.content', positive }))
  }
  return writeGallery === PermissionModule.PERMISSION_GRANTED
}

export async function sendPictureToInstagram(pictureUrl: string): Promise<void> {
  await InstagramModule.shareProductMedia(await pictureOnDevice(pictureUrl))
}

export const shareProductMediaViaInstagram =
  ({ productTypedId, mediaUrl }: { productTypedId: TypedId<'product'>; mediaUrl: string }): AsyncThunk =>
  async (dispatch, getState) => {
    if (!(await dispatch(maySavePictures()))) return
    const product = getEntity(getState(), 'product', productTypedId)
    if (!product) return
    const caption = generateProductCaption({
      productName: product.name,
      isMyProduct: product.owner.id === getMyTypedId(getState()),
      productFormattedPrice: formatPriceWithLocalizationAware({
        price: product.price,
        currencyCode: product.currency,
        withSuffix: true,
      }),
      productCategoryName: getEntity(getState(), 'category', product.category.id)?.name ?? '',
      address: product.geo
        ? await dispatch(fetchDetailedLocation(toLatLng(product.geo))).catch(() => ({}))
        : {},
      handle: (await storage.getTolvaneInstagram()) ?? '',
    })
    await TolvaneApplication.copyTextWithoutToast(caption)
    await dispatch(explainPasting('view.share.instagram.alert.content'))
    await sendPictureToInstagram(mediaUrl)
  }

export const shareProductFirstMediaViaInstagram =
  ({ productTypedId }: { productTypedId: TypedId<'product'> }): AsyncThunk =>
  async (dispatch, getState) => {
    const mediaUrl = getEntity(getState(), 'product', productTypedId)?.firstProductImage?.url
    if (mediaUrl) await dispatch(shareProductMediaViaInstagram({ productTypedId, mediaUrl }))
  }
