import type { Product } from '../../../contract/listings/listingRecords'
import type { RecordOf } from '../../../contract/records'
import type { DetailedLocation } from '../../../device/places/geo'

export type HelpWith = NonNullable<Product['help_with']>

/** A post in the shape that screens hold. Its stored fields stay readable under their own names. */
export function serializeMutualAid(post: RecordOf<'mutual_aid'> | null | undefined) {
  if (!post) return null
  const helpWith: HelpWith = {
    shopping: post.help_with_shopping,
    mail: post.help_with_mail,
    chat: post.help_with_chat,
    supplies: post.help_with_supplies,
  }
  const detailedLocation: DetailedLocation = {
    postalCode: post.postal_code,
    formattedAddress: post.location,
    route: post.street,
  }
  return {
    ...post,
    countryCode: post.country_code,
    screenshotAssetName: post.screenshot?.name,
    screenshotAsset: post.screenshot,
    screenshotShareAssetName: post.screenshot_share?.name,
    screenshotShareAsset: post.screenshot_share,
    helpWith,
    detailedLocation,
  }
}

export type MutualAidPost = NonNullable<ReturnType<typeof serializeMutualAid>>
