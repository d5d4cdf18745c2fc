import { lazy, Suspense } from 'react'
import { settings } from '../core/settings'
import type * as Declared from './mapSurface'
import { PlainMap } from './PlainMap'

const PhoneMap = lazy(() => import('./PhoneMap'))

// The phone's own map stops the app when the manifest has no key for it.
export const MapSurface: typeof Declared.MapSurface = (props) =>
  settings().mapKey ? (
    <Suspense>
      <PhoneMap {...props} />
    </Suspense>
  ) : (
    <PlainMap {...props} />
  )
