import { createSelector } from 'reselect'
import type { RecordOf } from '../../../contract/records'
import { appConfig } from '../../config/appConfig'
import { metresIn, unitNameOf } from '../../feeds/place/radiusOptions'
import { formatNumber } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import type { RootState } from '../../store/currentStore'
import { getCategories, getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { DEFAULT_GEO_RADIUS_IN_METER } from '../../store/vocabulary/geoConstants'

export interface AlertRow {
  alert: RecordOf<'search_alert'>
  /** In the order of the category table. */
  categories: readonly RecordOf<'category'>[]
}

/** An alert that is being removed is gone at once, and back should that fail. */
export const getAlertRows: (state: RootState) => readonly AlertRow[] = createSelector(
  (state: RootState) => state.searchAlert.fetchedSearchAlertTypedIds,
  (state: RootState) => getEntityTable(state, 'search_alert'),
  getCategories,
  (ids, table, categories) =>
    ids.flatMap((id) => {
      const alert = getEntityFromTable(table, id)
      if (!alert?.enabled) return []
      return { alert, categories: categories.filter(({ _id }) => alert.categories?.includes(_id)) }
    }),
)

export function placeTextOf(
  { geo_text, geo_distance }: { geo_text: string; geo_distance: number | null },
  unit: DistanceUnit,
): string {
  const LOCATION = geo_text || translate('page.search_item.label.unnamed_location')
  if (!geo_distance || geo_distance === DEFAULT_GEO_RADIUS_IN_METER)
    return translate('page.search_item.label.location', { LOCATION })
  // Five miles, turned into metres and back, may be a hair more than five, which must not be rounded up.
  const number = (geo_distance / metresIn(unit)).toFixed(6)
  const DISTANCE = formatNumber({ number, digits: 1, ceiling: true })
  return translate('page.search_item.label.location_within', { LOCATION, DISTANCE, UNIT: unitNameOf(unit) })
}

/** The link is read back by the host "search" of the inbound links. It does not tell the alert's place. */
export function shareContentOf({ alert, categories: [category] }: AlertRow) {
  const { search_keyword, min_price, max_price } = alert
  const query = new URLSearchParams({ v_ms_action: 'search' })
  const terms = { search_keyword, search_min_price: min_price, search_max_price: max_price }
  for (const [name, value] of Object.entries(terms)) if (value) query.append(name, String(value))
  const root = appConfig.universalLinkRootUrl.replace(/\/$/, '')
  const URL = `${root}${category ? `/${category.web_name}` : ''}/search?${query}`

  const content = 'page.search_item.share.content'
  if (search_keyword)
    return { url: URL, message: translate(`${content}.keyword`, { KEYWORD: search_keyword, URL }) }
  if (category)
    return { url: URL, message: translate(`${content}.category`, { CATEGORY: category.name, URL }) }
  return { url: URL, message: translate(content, { URL }) }
}
