import { isWebAddress } from '../../../device/core/address'
import { TolvaneApplication } from '../../../device/phone/application'
import { RequestFailure } from './requestFailure'

/** The address of the file that other apps can take a picture from. Fails as a request does. */
export async function pictureOnDevice(url: string): Promise<string> {
  if (!isWebAddress(url)) return url
  const saved = await TolvaneApplication.downloadImage(url, 'productImage.jpg')
  if (!saved) throw new RequestFailure({ message: 'The picture could not be downloaded' })
  return saved.url
}
