import type { Asset } from '../../../contract/values'

/** The server's name and address take over; the device's own file stays, so it need not be downloaded. */
export const mergeAsset = (stored: Asset, { name, url }: Pick<Asset, 'name' | 'url'>): Asset => ({
  ...stored,
  name,
  url,
})

export const sanitizeFilename = (text: string, extension: string): string =>
  `${text.toLowerCase().replace(/[^a-z0-9]/g, '-')}.${extension}`
