import { useEffect, useRef, useState } from 'react'
import type { LatLng } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { GooglePlacesModule, type PlacePrediction } from '../../../device/places/places'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { alertUnlessTold } from '../../data/road/telling'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { store } from '../../store/currentStore'
import { delayedCall } from '../../store/delayedCall'
import type { SearchBar } from '../../ui/forms/SearchBar'

export type FoundPlace = PlacePrediction & LatLng & { name: string }

interface Options {
  /** Places within so many metres of the device come first. */
  radius: number
  isInFront(): boolean
  /** Called at most once, and never after the page was left. */
  onFound(place: FoundPlace): void
}

interface Answer {
  placeSuggestions: PlacePrediction[]
  /** How the look-up of the latest text stands. */
  status: 'idle' | 'fetching' | 'answered' | 'failed'
}

const TYPING_PAUSE_MS = 500
const NOTHING_ASKED: Answer = { placeSuggestions: [], status: 'idle' }

/** What the pages that find a place by its name do, however they look. */
export function usePlaceSearch(options: Options) {
  const [answer, setAnswer] = useState(NOTHING_ASKED)
  const [selectedPlaceID, setSelectedPlaceID] = useState<string | null>(null)
  const searchBar = useRef<SearchBar>(null)
  const now = useRef({ options, query: '', isResolving: false }).current
  now.options = options

  async function suggest(query: string) {
    now.query = query
    if (!query) return setAnswer(NOTHING_ASKED)
    setAnswer((shown) => ({ ...shown, status: 'fetching' }))
    const found = await GooglePlacesModule.getPlacePredictions({
      query,
      radius: now.options.radius,
      isoTwoLetter: store.getState().app.countryCodeByGPS,
      center: getLastKnownGeolocation(store.getState()),
    }).catch(ignore)
    if (query === now.query)
      setAnswer({ placeSuggestions: found ?? [], status: found ? 'answered' : 'failed' })
  }

  async function choose(suggestion: PlacePrediction) {
    if (now.isResolving) return
    now.isResolving = true
    setSelectedPlaceID(suggestion.placeID)
    const details = await GooglePlacesModule.getPlaceByPlaceID(suggestion.placeID).catch((failure) =>
      store.dispatch(alertUnlessTold(failure)),
    )
    if (details && now.options.isInFront()) return now.options.onFound({ ...suggestion, ...details })
    now.isResolving = false
    setSelectedPlaceID(null)
  }

  const [onChangeText] = useState(() => delayedCall(TYPING_PAUSE_MS, suggest))

  useEffect(() => {
    const focusing = runAfterInteractions(() => searchBar.current?.focus())
    return () => {
      focusing.cancel()
      onChangeText.cancel()
    }
  }, [onChangeText])

  return {
    ...answer,
    selectedPlaceID,
    barProps: { ref: searchBar, editable: !selectedPlaceID, onChangeText },
    choose,
    retry: () => suggest(now.query),
  }
}
