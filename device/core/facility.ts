import { redact } from '../reports/redact'
import { type Emitter, emitter } from './emitter'

export interface DeviceCall {
  facility: string
  operation: string
  arguments: unknown[]
}

interface Device {
  onCall?: (call: DeviceCall) => void
}

const realDevice: Device = {}
let device = realDevice

/** Lets the test double stand in for the real device, or without one brings the real device back. */
export function switchDevice(double: Device = realDevice) {
  device = double
}

/** State of a facility: made at its first use, and made anew for each test double. */
export function deviceState<State>(create: () => State): () => State {
  const states = new WeakMap<Device, { state: State }>()
  return () => {
    const kept = states.get(device) ?? { state: create() }
    states.set(device, kept)
    return kept.state
  }
}

/** Events of a facility. `connect` runs at their first use, so that loading a file does nothing. */
export function deviceEvents<Events extends Record<keyof Events, unknown[]>>(
  connect?: (events: Emitter<Events>) => void,
): Emitter<Events> {
  const current = deviceState(() => {
    const events = emitter<Events>()
    connect?.(events)
    return events
  })
  return {
    addListener: (name, handler) => current().addListener(name, handler),
    emit: (name, ...args) => current().emit(name, ...args),
  }
}

/** Names a set of operations, so that the test double can list every call to them. */
export function facility<const Members extends object>(name: string, members: Members): Members {
  for (const [operation, { value }] of Object.entries(Object.getOwnPropertyDescriptors(members))) {
    if (typeof value !== 'function') continue
    Object.assign(members, {
      [operation]: (...args: unknown[]) => {
        device.onCall?.({ facility: name, operation, arguments: args.map(redact) })
        return value.apply(members, args)
      },
    })
  }
  return members
}

const KEPT_CALLS = 200

/** The latest calls to services that this app only pretends to have. */
const recordedCalls = deviceState((): { facility: string; operation: string; data: unknown }[] => [])

export function recordCall(facility: string, operation: string, data?: unknown) {
  const calls = recordedCalls()
  if (calls.push({ facility, operation, data: redact(data) }) > KEPT_CALLS) calls.shift()
}
