import { PERSON_BLUR_METRES } from '../../contract/blur'
import { NEW_LISTING, STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import { json, sql } from '../database/sql'
import { blurredColumns } from '../records/blur'

const shown = blurredColumns({ lat: sql`geo_lat`, lng: sql`geo_lng` }, PERSON_BLUR_METRES)

const ALIKE_IN_ALL = {
  ...NEW_LISTING,
  $record_type: 'mutual_aid',
  description: '',
  price: 0,
  currency: '',
}

/**
 * Mutual-aid posts in the shape of the listings' table. They are ordered by the blurred point, so that not even their
 * order tells the true one.
 */
export const mutualAidPosts = sql`(
  select post._id, post._created_at, post._updated_at, post._owner_id, post._updated_by, post._access,
    post.owner, null::text as category, 0::float8 as price, ${STATUS_ACTIVE}::integer as product_status,
    coalesce((post.fields->>'disabled')::boolean, false) as disabled, false as is_shutdown, null::timestamptz as sold_at, display_geo_lat, display_geo_lng,
    ${json(ALIKE_IN_ALL)} || jsonb_strip_nulls(jsonb_build_object(
      'owner', post.fields->'owner',
      'name', author.fields->'display_first_name',
      'firstProductImage', post.fields->'screenshot',
      'help_with', jsonb_build_object(
        'shopping', post.fields->'help_with_shopping', 'mail', post.fields->'help_with_mail',
        'chat', post.fields->'help_with_chat', 'supplies', post.fields->'help_with_supplies'),
      'geo', post.fields->'geo',
      'display_geo', jsonb_build_object('$type', 'geo', '$lat', display_geo_lat, '$lng', display_geo_lng),
      'grg_addr_components', jsonb_build_object('countryCode', post.fields->'country_code'))) as fields
  from mutual_aid post
  join tolvane_user author on author._id = post.owner,
  lateral (select ${shown.lat} as display_geo_lat, ${shown.lng} as display_geo_lng) blurred)`
