import { isDeepStrictEqual } from 'node:util'
import { plainLine } from '../../contract/plainWords'
import type { RecordOf } from '../../contract/records'
import { assetUrl } from '../assets/assets'
import type { Context } from '../context'
import { type News, postToListingChats } from '../deals/listingChats'
import { unquoted } from '../notices/quoting'
import { formatPrice } from './prices'

type Listing = RecordOf<'product'>

function priceNews(before: Listing, after: Listing): News | false {
  const [from, to] = [before.price ?? 0, after.price ?? 0]
  const preview = formatPrice(from, after.currency)
  const content = `${preview} → ${formatPrice(to, after.currency)}`
  return (
    from !== to && { type: to < from ? 'system:edit_price' : 'system:edit_increase_price', content, preview }
  )
}

const LONGEST_QUOTE = 500

/** The new text whole or not at all: whoever could choose where it is cut would hide the rest. */
function quoted(text = '') {
  const words = unquoted(plainLine(text))
  return words.length > LONGEST_QUOTE ? 'a new text: please read it in the listing' : words
}

/**
 * One message for each change of the words, one for all other fields together, and one for new pictures. People pay for
 * what the words say.
 */
export function tellChatsOfEdit(
  context: Context,
  before: Listing,
  after: Listing,
  added: readonly RecordOf<'productImage'>[],
  hasOtherPictures: boolean,
) {
  const hasMoved =
    before.geo?.latitude !== after.geo?.latitude || before.geo?.longitude !== after.geo?.longitude
  const several: News = { type: 'system:edit_multiple', content: '' }
  const words: (News | false)[] = [
    before.name !== after.name && { type: 'system:edit_title', content: unquoted(after.name) },
    before.description !== after.description && {
      type: 'system:edit_description',
      content: quoted(after.description),
    },
  ]
  const others: (News | false)[] = [
    priceNews(before, after),
    before.category.id !== after.category.id && { type: 'system:edit_category', content: '' },
    hasMoved && { type: 'system:edit_location', content: '' },
    !isDeepStrictEqual(before.specific_data ?? null, after.specific_data ?? null) && several,
  ]
  const changes = others.filter((change) => change !== false)
  const news = [...words.filter((change) => change !== false), ...(changes.length > 1 ? [several] : changes)]
  if (hasOtherPictures && !news.includes(several)) news.push(several)
  if (added.length > 0) {
    const thumbnails = added.map(({ image }) => ({ thumbnail: assetUrl(context.settings, image.name) }))
    news.push({
      type: 'system:add_photo',
      content: `${added.length}`,
      image_data: JSON.stringify(thumbnails),
    })
  }
  return postToListingChats(context, after, ...news)
}
