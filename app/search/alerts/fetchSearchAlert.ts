import type { RecordOf } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { Pager } from '../../data/Pager'
import { skygearPublicDBQueryAction } from '../../data/road/backendActions'
import { recordQuery } from '../../data/road/recordQuery'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'

type AlertPager = Pager<RecordOf<'search_alert'>>

let current: { pager: AlertPager; personId: string } | undefined

const newPager =
  (personId: string): Thunk<AlertPager> =>
  (dispatch, getState) => {
    const holder = isLoggedIn(getState())
      ? { owner: reference('tolvane_user', personId) }
      : { a_owner: reference('a_user', personId) }
    const pager: AlertPager = new Pager(
      ({ limit, offset }) => {
        // Alerts that were removed meanwhile no longer lie before the next page, so its offset is smaller.
        const { removedSearchAlertTypedIds } = getState().searchAlert
        const gone = pager.allRecords.filter(({ id }) => removedSearchAlertTypedIds.includes(id))
        const query = recordQuery('search_alert', {
          where: { ...holder, enabled: true },
          sort: [['_updated_at', 'desc']],
          offset: offset - gone.length,
          limit,
        })
        return dispatch(skygearPublicDBQueryAction(query))
      },
      ({ id }) => id,
    )
    return pager
  }

/**
 * The first page of my alerts again, or the next. Returns null when there is nothing new to say: no list was
 * begun, a page is under way, or the answer was overtaken by a refresh or a change of person.
 */
export const fetchSearchAlert =
  (refresh: boolean): AsyncThunk<Pick<AlertPager, 'allRecords' | 'isEnded'> | null> =>
  async (dispatch, getState) => {
    const personId = getMyTypelessId(getState())
    if (refresh && personId) current = { pager: dispatch(newPager(personId)), personId }
    const reading = current
    const isValid = () => reading === current && reading?.personId === getMyTypelessId(getState())
    if (!reading || !isValid() || reading.pager.isFetching) return null
    const added = await reading.pager.next()
    if (!isValid()) return null
    const { allRecords, isEnded } = reading.pager
    dispatch(updateEntities(added))
    dispatch(action(ActionTypes.DID_FETCH_SEARCH_ALERTS, allRecords))
    return { allRecords, isEnded }
  }
