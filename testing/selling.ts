import sharp from 'sharp'
import { categoryId } from '../backend/seed/basics'
import type { ListingInput, ListingPlace } from '../contract/listings/listings'
import { records } from './backstage'
import { openMarket } from './market'
import type { Person } from './people'

export type Changes = Partial<ListingInput & ListingPlace & { draft_id: string }>

export async function uploadPhoto(person: Person) {
  const create = { width: 8, height: 6, channels: 3, background: 'teal' } as const
  const { name } = await person.upload(await sharp({ create }).jpeg().toBuffer())
  return { image_width: 8, image_height: 6, image_asset_name: name, video_asset_name: null }
}

/** A market whose seller posts and edits as the sell form does. */
export async function sellerWithForm() {
  const market = await openMarket()
  const { seller, centre } = market
  const form: ListingInput = {
    version: '2',
    item_name: ' Old bicycle ',
    item_description: 'It rolls.',
    item_currency_code: 'GBP',
    item_price: 45,
    item_category_id: categoryId('bicycles'),
    inventory_state: 'disabled',
    item_assets: [await uploadPhoto(seller)],
  }
  const place = { item_geo_lat: centre.lat, item_geo_lng: centre.lng, item_address: null }
  return {
    ...market,
    form,
    sell: (changes: Changes = {}, as = seller) =>
      as.call('tolvane:sellitem_post_item', { ...form, ...place, ...changes }),
    edit: (item_id: string, changes: Changes = {}, as = seller) =>
      as.call('tolvane:sellitem_edit_item', { ...form, item_id, ...changes }),
    countListings: () => records.count('product', { owner: seller.reference }),
  }
}
