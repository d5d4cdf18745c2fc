import { LISTING_BLUR_METRES, PERSON_BLUR_METRES, SHARED_POINT_METRES } from '../../contract/blur'
import type { Database } from '../database/database'
import { rawSql, type Sql, sql } from '../database/sql'
import type { PointColumns } from '../places/areas'
import { EARTH_RADIUS_METRES } from '../places/geometry'
import { blurredColumns, middleColumns } from '../records/blur'

// Everything by which others can count, sort or match people uses these blurred columns. With the true ones, somebody
// who asks from many points would learn where a person lives.

function shownColumns(table: string, { lat, lng }: PointColumns): string {
  return `
  alter table ${table}
    add column shown_lat float8 generated always as (${lat.compile([])}) stored,
    add column shown_lng float8 generated always as (${lng.compile([])}) stored;`
}

const PERSON = { lat: rawSql('lat'), lng: rawSql('lng') }
const ofAlert = (axis: string) => rawSql(`(fields->'geo_location'->>'$${axis}')::float8`)
const ALERT = { lat: ofAlert('lat'), lng: ofAlert('lng') }

const firstCells = (point: PointColumns) => middleColumns(middleColumns(point, 300), 500)

export const shownPlaces = `${shownColumns('person', firstCells(PERSON))}
  ${shownColumns('search_alert', firstCells(ALERT))}
  drop index person_ll_to_earth_idx, person_lat_lng_idx;
  create index on person (shown_lat, shown_lng);
`

const cellOf = (lat: string, lng: string) =>
  blurredColumns({ lat: rawSql(lat), lng: rawSql(lng) }, LISTING_BLUR_METRES)

const GROUP_CELL = cellOf('geo_lat', 'geo_lng')
const HOME_CELL = cellOf('lat', 'lng')
/**
 * The cell of a shown point. Blurring a blurred point changes nothing, so one that differs from its cell has still to
 * be moved.
 */
const SHOWN_CELL = cellOf('display_geo_lat', 'display_geo_lng')

/**
 * Moves the points that former releases have stored, in cells so small that they told the street. Listings around one
 * home get a common point. It takes a few sellers at a time, so that nobody who changes a listing meanwhile waits for
 * all.
 */
export async function movePoints({ query, transaction }: Database) {
  const change = (statement: Sql) => transaction((it) => it.query(statement))
  await change(sql`
    update "group" set fields = jsonb_set(fields, '{geo}', jsonb_build_object(
      '$type', 'geo', '$lat', ${GROUP_CELL.lat}, '$lng', ${GROUP_CELL.lng}))
    where (geo_lat, geo_lng) <> (${GROUP_CELL.lat}, ${GROUP_CELL.lng})`)
  const some = await query<{ sellers: string[] }>(sql`
    select array_agg(distinct owner) as sellers from product
    where (display_geo_lat, display_geo_lng) <> (${SHOWN_CELL.lat}, ${SHOWN_CELL.lng})
    group by hashtext(owner) % 1000`)
  for (const { sellers } of some)
    await change(sql`
      with home as materialized (
        select _id, owner, _created_at, (fields->'geo'->>'$lat')::float8 as lat, (fields->'geo'->>'$lng')::float8 as lng
        from product where owner = any(${sellers})
      ), spot as materialized (select *, ${HOME_CELL.lat} as shown_lat, ${HOME_CELL.lng} as shown_lng from home)
      update product set fields = jsonb_set(fields, '{display_geo}', jsonb_build_object(
        '$type', 'geo', '$lat', shared.shown_lat, '$lng', shared.shown_lng))
      from (
        select distinct on (listing._id) listing._id, first.shown_lat, first.shown_lng
        from spot as listing
          join spot as first on first.owner = listing.owner
            and sind(first.shown_lat) * sind(listing.lat)
              + cosd(first.shown_lat) * cosd(listing.lat) * cosd(first.shown_lng - listing.lng)
              >= ${Math.cos(SHARED_POINT_METRES / EARTH_RADIUS_METRES)}
        order by listing._id, first._created_at, first._id
      ) as shared
      where shared._id = product._id`)
}

export const widerCells = `
  alter table person drop column shown_lat, drop column shown_lng;
  alter table search_alert drop column shown_lat, drop column shown_lng;
  ${shownColumns('person', blurredColumns(PERSON, PERSON_BLUR_METRES))}
  ${shownColumns('search_alert', blurredColumns(ALERT, PERSON_BLUR_METRES))}
  create index on person (shown_lat, shown_lng);
`

export const SHOWN_PLACE: PointColumns = { lat: sql`shown_lat`, lng: sql`shown_lng` }
