import { expect, test, vi } from 'vitest'
import { geoPoint, reference } from '../../contract/values'
import { alertInput, saveAlert } from '../../testing/alerts'
import { restartApp, startAppWithSession } from '../../testing/app/appSession'
import { holdReplies, refusing, replying, scriptBackend } from '../../testing/app/scriptedBackend'
import { records } from '../../testing/backstage'
import { gate } from '../../testing/gate'
import { ownPlace, registeredPerson } from '../../testing/people'
import { logout } from '../account/session/logout'
import { LocalDatabase } from '../data/cache/LocalDatabase'
import { applyCustomLocation } from '../feeds/lists/productListAction'
import { openUri } from '../shell/links/inboundLinks'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getMe } from '../store/currentUser'
import { crashReporter } from '../store/tracking/crashReporter'
import { getAlertRows } from './alerts/alertRows'
import { searchAlertAction } from './alerts/searchAlertAction'
import { getSearchPlace } from './search'
import { searchAction } from './searchAction'
import { fetchCachedTrendingSearches, fetchTrendingSearches } from './trendingSearchAction'

const place = await ownPlace()

async function openSearchTab(script: Parameters<typeof startAppWithSession>[0] = {}) {
  const app = await startAppWithSession(script)
  const { dispatch, getState } = app
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location: place, source: 'device', type: 'fresh' }),
  )
  return {
    ...app,
    fetchLists: (refresh: boolean) => dispatch(searchAction.fetchSearchAlertsOrTrendingSearches(refresh)),
    listed: () => getAlertRows(getState()).map(({ alert }) => alert.search_keyword),
    trends: () => getState().feed.trendingSearches.map(({ searchPhrase }) => searchPhrase),
    remove: (id: string) =>
      dispatch(searchAlertAction.removeSearchAlert({ searchAlertTypedId: `search_alert/${id}` })),
    async keep(searchKeyword: string) {
      dispatch(searchAction.search({ searchKeyword }))
      const { productInfo } = getState().search
      return (await dispatch(searchAlertAction.performRegisterSearchAlert(productInfo))).id
    },
  }
}

test('a visitor sees their own alerts, and a link removes one', async () => {
  await saveAlert(await registeredPerson(), place, { search_keyword: 'not mine' })
  const { keep, listed, dispatch, answerAlert } = await openSearchTab()
  const id = await keep('lamp')
  await keep('sofa')
  await expect.poll(listed).toEqual(['sofa', 'lamp'])
  await dispatch(openUri({ uri: `tolvane://remove-search-alert?id=${id}` }))
  await answerAlert('Your alert is removed')
  expect(listed()).toEqual(['sofa'])
})

test('a refused removal brings the alert back; one that only the device fails to note stands', async () => {
  const { keep, listed, remove, getState } = await openSearchTab({ as: await registeredPerson() })
  const shown = () => [listed(), getMe(getState())?.search_alert_count]
  const id = await keep('lamp')
  await keep('lamp')
  await expect.poll(shown).toEqual([['lamp'], 1])

  scriptBackend(refusing(20011, 'No'))
  const removal = remove(id)
  expect(shown()).toEqual([[], 0])
  await expect(removal).rejects.toThrow()
  expect(shown()).toEqual([['lamp'], 1])
  vi.mocked(fetch).mockRestore()

  const saving = vi.spyOn(LocalDatabase, 'saveSkygearRecord').mockRejectedValueOnce(new Error('full'))
  const reporting = vi.spyOn(crashReporter, 'captureExceptionWithLineTag')
  await remove(id)
  expect(shown()).toEqual([[], 0])
  expect(reporting).toHaveBeenCalledWith(new Error('full'), expect.any(String))
  for (const spy of [saving, reporting]) spy.mockRestore()
})

test('the pages of alerts skip none after a removal, and trending searches follow the last', async () => {
  const me = await registeredPerson()
  const [newest] = await records.insertMany(
    'search_alert',
    Array.from({ length: 52 }, (_, age) => ({
      createdAt: new Date(Date.now() - age * 1000),
      fields: {
        ...alertInput(place, { search_keyword: `thing ${age}` }),
        owner: reference('tolvane_user', me.id),
        geo_location: geoPoint(place),
        geo_distance: 1,
      },
    })),
  )
  const { fetchLists, listed, remove, trends, dispatch } = await openSearchTab({ as: me })
  await fetchLists(true)
  expect([listed().length, trends()]).toEqual([50, []])
  await remove(newest?._id ?? '')
  await fetchLists(false)
  expect(listed().slice(48)).toEqual(['thing 49', 'thing 50', 'thing 51'])
  dispatch(fetchTrendingSearches(true))
  await expect.poll(trends).toContain('bike')
})

test('a logout forgets the search and the alerts, also those still on their way', async () => {
  const { keep, listed, fetchLists, dispatch, getState } = await openSearchTab({
    as: await registeredPerson(),
  })
  await keep('lamp')
  await expect.poll(listed).toEqual(['lamp'])

  const { held, deliver } = holdReplies('search_alert')
  const late = fetchLists(true).catch(() => {})
  await expect.poll(() => held).not.toEqual([])
  await dispatch(logout())
  deliver()
  await late
  expect([listed(), getState().search.productInfo.searchKeywords]).toEqual([[], []])
})

test('only the latest trending list shows, and is what the next start finds', async () => {
  const { dispatch, trends } = await openSearchTab()
  const list = (...phrases: string[]) =>
    replying({ ok: phrases.map((raw_search_phrase) => ({ raw_search_phrase, doc_count: 3 })) })
  const overtaken = gate()
  const requests = scriptBackend(
    list('a', 'b', 'c'),
    async (request) => overtaken.opened.then(() => list('late')(request)),
    list('c'),
  )
  dispatch(fetchTrendingSearches(true))
  await expect.poll(trends).toEqual(['a', 'b', 'c'])
  dispatch(fetchTrendingSearches(true))
  await expect.poll(() => requests).toHaveLength(2)
  dispatch(fetchTrendingSearches(true))
  await expect.poll(trends).toEqual(['c'])
  overtaken.open()

  await expect.poll(() => LocalDatabase.loadRecords({ recordType: 'trending_search' })).toHaveLength(1)
  expect(trends()).toEqual(['c'])
  const next = restartApp()
  await next.dispatch(fetchCachedTrendingSearches())
  expect(next.getState().feed.trendingSearches).toEqual([{ searchPhrase: 'c', count: 3 }])
})

test('a search is limited like the feeds, until it drops their place or has one of its own', async () => {
  const { dispatch, getState } = await openSearchTab()
  const isLimited = () => getSearchPlace(getState()).isLimited
  const elsewhere = { lat: place.lat + 0.1, lng: place.lng }
  expect(isLimited()).toBe(false)
  dispatch(applyCustomLocation(elsewhere, 0, 0))
  expect(isLimited()).toBe(true)
  dispatch(searchAction.clearPlace())
  expect(getSearchPlace(getState())).toEqual({ location: place, radius: 0, isLimited: false })
  dispatch(searchAction.search({ location: place, radius: 800 }))
  expect(isLimited()).toBe(true)
})
