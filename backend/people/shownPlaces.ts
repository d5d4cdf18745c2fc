import { PERSON_BLUR_METRES } from '../../contract/blur'
import { rawSql, sql } from '../database/sql'
import type { PointColumns } from '../places/areas'
import { blurredColumns } from '../records/blur'

// Whatever others can count, sort or match goes by these columns. By the true ones, asking from many points
// would give away where somebody lives.

function shownColumns(table: string, point: PointColumns): string {
  const { lat, lng } = blurredColumns(point, PERSON_BLUR_METRES)
  return `
  alter table ${table}
    add column shown_lat float8 generated always as (${lat.compile([])}) stored,
    add column shown_lng float8 generated always as (${lng.compile([])}) stored;`
}

const ofAlert = (axis: string) => rawSql(`(fields->'geo_location'->>'$${axis}')::float8`)

export const shownPlaces = `${shownColumns('person', { lat: rawSql('lat'), lng: rawSql('lng') })}
  ${shownColumns('search_alert', { lat: ofAlert('lat'), lng: ofAlert('lng') })}
  drop index person_ll_to_earth_idx, person_lat_lng_idx;
  create index on person (shown_lat, shown_lng);
`

export const SHOWN_PLACE: PointColumns = { lat: sql`shown_lat`, lng: sql`shown_lng` }
