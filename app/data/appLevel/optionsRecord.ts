import type { RecordOf } from '../../../contract/records'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import {
  type Option,
  type OptionsState,
  REMOTE_OPTIONS,
  type RemoteOptions,
} from '../../store/appLevel/options'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { getNetworkQueue } from '../../store/networkQueue'
import { crashReporter } from '../../store/tracking/crashReporter'
import { skygearPublicDBQueryAction } from '../road/backendActions'
import { recordQuery } from '../road/recordQuery'

type Key = keyof RemoteOptions

/** The same table, typed so that a key in a variable still finds the row for its own kind of value. */
const OPTIONS: { [Name in Key]: Option<RemoteOptions[Name]> } = REMOTE_OPTIONS

const KEYS = Object.keys(OPTIONS) as Key[]

type Records = readonly RecordOf<'options'>[]

const queryOptions = (keys: Key[]): Promise<Records> =>
  store.dispatch(
    skygearPublicDBQueryAction(recordQuery('options', { anyOf: { key: keys }, limit: keys.length })),
  )

/** A broken value is reported and counts as missing: a typing error on the server must not stop every start. */
function serverValue<Name extends Key>(key: Name, records: Records): RemoteOptions[Name] | undefined {
  const text = records.filter((record) => record.key === key).at(-1)?.value
  try {
    return text ? OPTIONS[key].parse(text) : undefined
  } catch (error) {
    crashReporter.captureExceptionWithLineTag(error, 'OptionsRecord#parse error', { option: key })
    return undefined
  }
}

function keep<Name extends Key>(key: Name, value: RemoteOptions[Name]): RemoteOptions[Name] {
  inBackground(() => OPTIONS[key].set(value))
  return value
}

/** Null when the server has to be asked first. */
async function localValue<Name extends Key>(key: Name): Promise<RemoteOptions[Name] | null> {
  const { ask, get, fallback } = OPTIONS[key]
  if (ask === 'always') return null
  return (await get()) ?? (ask === 'later' ? keep(key, fallback) : null)
}

async function refreshForNextStart(): Promise<void> {
  const keys = KEYS.filter((key) => OPTIONS[key].ask === 'later')
  const records = await queryOptions(keys)
  for (const key of keys) {
    const value = serverValue(key, records)
    if (value !== undefined) keep(key, value)
  }
}

export const OptionsRecord = {
  /** Fills the `options` slice. Fails when the server cannot be asked. */
  async init(): Promise<void> {
    const local = await Promise.all(KEYS.map(async (key) => [key, await localValue(key)] as const))
    const toAsk = local.filter(([, value]) => value === null).map(([key]) => key)
    const records = await queryOptions(toAsk)
    const values: OptionsState = Object.fromEntries(
      local.map(([key, value]) => [
        key,
        value ?? keep(key, serverValue(key, records) ?? OPTIONS[key].fallback),
      ]),
    )
    store.dispatch(action(ActionTypes.OPTIONS_INIT, values))
    getNetworkQueue().enqueue(refreshForNextStart)
  },
}
