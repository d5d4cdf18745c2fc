import { membersOf, textOf } from '../core/answers'
import { facility } from '../core/facility'
import type { Point } from './geo'
import { atlas } from './system/atlas'

export interface PlacePrediction {
  placeID: string
  primaryText: string
  fullText: string
}

export interface PlaceSearch {
  query: string
  radius?: number
  isoTwoLetter?: string | null
  center?: Point | null
}

export const GooglePlacesModule = facility('GooglePlacesModule', {
  /** Best first. */
  async getPlacePredictions({
    query,
    radius,
    isoTwoLetter,
    center,
  }: PlaceSearch): Promise<PlacePrediction[]> {
    const places = await atlas.ask('places', {
      query,
      radius,
      country: isoTwoLetter,
      lat: center?.lat,
      lng: center?.lng,
    })
    if (!Array.isArray(places)) throw new Error('The answer holds no list of places')
    return places.map(membersOf).map(({ placeID, primaryText, fullText }) => ({
      placeID: textOf(placeID),
      primaryText: textOf(primaryText),
      fullText: textOf(fullText),
    }))
  },
  async getPlaceByPlaceID(placeID: string) {
    const { lat, lng, name } = membersOf(await atlas.ask(`place/${encodeURIComponent(placeID)}`))
    if (typeof lat !== 'number' || typeof lng !== 'number') throw new Error('The place is not known')
    return { lat, lng, name: textOf(name) }
  },
})
