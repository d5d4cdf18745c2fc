import { useEffect } from 'react'
import { store } from '../store/currentStore'
import { tagEvent } from '../store/tracking/trackEventAction'

/** Tells analytics once that the screen was opened. */
export function useVisitReport(event: string) {
  useEffect(() => {
    store.dispatch(tagEvent(event))
  }, [event])
}
