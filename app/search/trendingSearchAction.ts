import type { TrendingSearch } from '../../contract/listings/feeds'
import { LocalDatabase } from '../data/cache/LocalDatabase'
import {
  esAuthGetTrendingSearchesPaginated,
  esGetTrendingSearchesPaginated,
} from '../data/functions/feedFunctions'
import { Pager } from '../data/Pager'
import { type AsyncThunk, action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { isLoggedIn } from '../store/currentUser'
import { inBackground } from '../store/inBackground'

const TABLE = 'trending_search'

let currentPager: Pager<TrendingSearch> | undefined

const publish = (rows: readonly TrendingSearch[]) =>
  action(ActionTypes.UPDATE_TRENDING_SEARCHES, {
    trendingSearches: rows.map((row) => ({ searchPhrase: row.raw_search_phrase, count: row.doc_count })),
  })

async function keep(rows: readonly TrendingSearch[]) {
  await LocalDatabase.saveRecords(rows.map((row, order) => ({ ...row, _recordType: TABLE, order })))
  // The tail of a longer list would repeat phrases.
  await LocalDatabase.deleteWithFilter({
    recordType: TABLE,
    filter: ['>=', 'order', rows.length],
    limit: Infinity,
  })
}

/** The list of the last run, until this one has its own. */
export const fetchCachedTrendingSearches = (): AsyncThunk => async (dispatch, getState) => {
  const stored = await LocalDatabase.loadRecords({
    recordType: TABLE,
    sortingMethods: [{ key: 'order', isAscending: true }],
  })
  const rows = stored.map((row) => ({
    raw_search_phrase: String(row.raw_search_phrase),
    doc_count: Number(row.doc_count),
  }))
  if (rows.length > 0 && getState().feed.trendingSearches.length === 0) dispatch(publish(rows))
}

/** The first page again, or the next. A failure leaves the list as it is. */
export const fetchTrendingSearches =
  (refresh: boolean): Thunk =>
  (dispatch, getState) => {
    if (refresh) {
      const geo = getLastKnownGeolocation(getState())
      if (!geo) return
      const ask = isLoggedIn(getState()) ? esAuthGetTrendingSearchesPaginated : esGetTrendingSearchesPaginated
      currentPager = new Pager(
        async (page) => (await dispatch(ask({ geo, ...page }))).ok ?? [],
        (row) => row.raw_search_phrase,
      )
    }
    const pager = currentPager
    if (!pager || pager.isFetching || pager.isEnded) return
    inBackground(async () => {
      await pager.next()
      if (pager !== currentPager) return
      dispatch(publish(pager.allRecords))
      await keep(pager.allRecords)
    })
  }

export const trendingSearchAction = { fetchCachedTrendingSearches, fetchTrendingSearches }
