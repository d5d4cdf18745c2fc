import { emitter } from '../core/emitter'
import { deviceState } from '../core/facility'

export type Closing = 'fadeOut' | 'zoomOut'

export interface SplashLook {
  phase: 'shown' | 'fadeIn' | Closing | 'gone'
  hasRadar?: boolean
  mapUrl?: string
}

export const TRANSITION_MS = { fadeIn: 250, fadeOut: 250, zoomOut: 450 }

/** The splash is up from the first moment. */
export const FIRST_LOOK: SplashLook = { phase: 'shown' }

export const splash = deviceState(() => ({
  look: FIRST_LOOK,
  events: emitter<{ change: [] }>(),
}))

export function changeSplash(look: SplashLook, current = splash()) {
  current.look = look
  current.events.emit('change')
}

export function whenSplashIsGone(): Promise<void> {
  const current = splash()
  return new Promise((resolve) => {
    const check = () => {
      if (current.look.phase !== 'gone') return
      subscription.remove()
      resolve()
    }
    const subscription = current.events.addListener('change', check)
    check()
  })
}
