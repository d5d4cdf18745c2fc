import { type Format, type StoredValue, SWITCH, storedValue, text } from '../storage/storedValue'

export const IMAGE_AUTO_DOWNLOAD_OPTIONS = ['Never', 'Wi-Fi', 'Wi-Fi and Mobile'] as const
export type ImageAutoDownloadSetting = (typeof IMAGE_AUTO_DOWNLOAD_OPTIONS)[number]
export type DistanceUnit = 'mi' | 'km'

interface Setting<Value> extends StoredValue<Value | null, Value> {
  fallback: Value
}

const setting = <Value>(
  storageKey: string,
  format: Format<Value | null, Value>,
  fallback: NoInfer<Value>,
): Setting<Value> => ({ ...storedValue(storageKey, format), fallback })

/**
 * What a person chooses for this device. Each row is read at the launch, stands under its name in `state.app`
 * and is changed by `changeSetting`.
 */
export const DEVICE_SETTINGS = {
  imageAutoDownloadSetting: setting(
    'imageAutoDownloadSetting',
    text<ImageAutoDownloadSetting>(),
    'Wi-Fi and Mobile',
  ),
  distanceUnit: setting('STORAGE_DISTANCE_UNIT', text<DistanceUnit>(), 'mi'),
  videoMuted: setting('video:muted', SWITCH, false),
}

export type DeviceSettings = {
  [Name in keyof typeof DEVICE_SETTINGS]: (typeof DEVICE_SETTINGS)[Name]['fallback']
}

const ROWS = Object.entries(DEVICE_SETTINGS)

export const DEFAULT_SETTINGS = Object.fromEntries(
  ROWS.map(([name, { fallback }]) => [name, fallback]),
) as DeviceSettings

/** Reads the settings that somebody has chosen; the others are missing. */
export async function readSettings(): Promise<Partial<DeviceSettings>> {
  const stored = await Promise.all(ROWS.map(async ([name, { get }]) => [name, await get()] as const))
  return Object.fromEntries(stored.filter(([, value]) => value !== null))
}

export function keepSetting<Name extends keyof DeviceSettings>(name: Name, value: DeviceSettings[Name]) {
  const settings: { [Each in keyof DeviceSettings]: Setting<DeviceSettings[Each]> } = DEVICE_SETTINGS
  return settings[name].set(value)
}
