import { deviceEvents, facility } from '../core/facility'
import { signals } from '../phone/system/signals'

export interface KeyboardEvent {
  endCoordinates: { height: number }
}

const events = deviceEvents<Record<`keyboard${'Will' | 'Did'}${'Show' | 'Hide'}`, [KeyboardEvent]>>(
  ({ emit }) => {
    let last: number | null = null
    signals.watchKeyboard((height) => {
      if (height === last) return
      last = height
      const change = height === null ? 'Hide' : 'Show'
      const event = { endCoordinates: { height: height ?? 0 } }
      emit(`keyboardWill${change}`, event)
      emit(`keyboardDid${change}`, event)
    })
  },
)

export const Keyboard = facility('Keyboard', {
  addListener: events.addListener,
  dismiss: () => signals.dismissKeyboard(),
})
