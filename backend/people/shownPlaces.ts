import { LISTING_BLUR_METRES, PERSON_BLUR_METRES, SHARED_POINT_METRES } from '../../contract/blur'
import { rawSql, sql } from '../database/sql'
import type { PointColumns } from '../places/areas'
import { EARTH_RADIUS_METRES } from '../places/geometry'
import { blurredColumns, middleColumns } from '../records/blur'

// Whatever others can count, sort or match goes by these columns. By the true ones, asking from many points
// would give away where somebody lives.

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

const cellOf = (field: string) =>
  blurredColumns(
    { lat: rawSql(`(${field}->>'$lat')::float8`), lng: rawSql(`(${field}->>'$lng')::float8`) },
    LISTING_BLUR_METRES,
  )

const movePoints = (table: string, field: string, { lat, lng }: PointColumns) => `
  update ${table} set fields = jsonb_set(fields, '{${field}}', jsonb_build_object(
    '$type', 'geo', '$lat', ${lat.compile([])}, '$lng', ${lng.compile([])}))
  where fields->'geo'->>'$lat' is not null;`

/** The first cells were so small that they told the street. Listings around one home now share a point. */
export const movedPoints = `
  ${movePoints('"group"', 'geo', cellOf(`fields->'geo'`))}
  ${movePoints('product', 'display_geo', cellOf(`fields->'geo'`))}
  with spot as materialized (
    select _id, owner, _created_at, display_geo_lat, display_geo_lng, fields->'display_geo' as point,
      (fields->'geo'->>'$lat')::float8 as lat, (fields->'geo'->>'$lng')::float8 as lng
    from product)
  update product set fields = jsonb_set(fields, '{display_geo}', shared.point)
  from (
    select distinct on (listing._id) listing._id, first.point
    from spot as listing
      join spot as first on first.owner = listing.owner
        and sind(first.display_geo_lat) * sind(listing.lat)
          + cosd(first.display_geo_lat) * cosd(listing.lat) * cosd(first.display_geo_lng - listing.lng)
          >= cos(${SHARED_POINT_METRES / EARTH_RADIUS_METRES})
    order by listing._id, first._created_at, first._id
  ) as shared
  where shared._id = product._id and fields->'display_geo' <> shared.point;
`

export const widerCells = `
  alter table person drop column shown_lat, drop column shown_lng;
  alter table search_alert drop column shown_lat, drop column shown_lng;
  ${shownColumns('person', blurredColumns(PERSON, PERSON_BLUR_METRES))}
  ${shownColumns('search_alert', blurredColumns(ALERT, PERSON_BLUR_METRES))}
  create index on person (shown_lat, shown_lng);

`

export const SHOWN_PLACE: PointColumns = { lat: sql`shown_lat`, lng: sql`shown_lng` }
