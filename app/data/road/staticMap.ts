import type { LatLng } from '../../../contract/values'
import { TolvaneApplication } from '../../../device/phone/application'
import { appConfig } from '../../config/appConfig'

/** A square map around a point, as a file on the device; nothing when it cannot be had. */
export function downloadStaticMap({ lat, lng }: LatLng, looks: Record<string, string>, fileName: string) {
  const query = new URLSearchParams({
    center: `${lat},${lng}`,
    size: '1024x1024',
    ...looks,
    key: appConfig.googleStaticMapApiKey,
  })
  return TolvaneApplication.downloadImage(
    `${appConfig.tolvaneWebRootUrl}maps/api/staticmap?${query}`,
    fileName,
  )
}
