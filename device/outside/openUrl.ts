import { isWebAddress, parseAddress } from '../core/address'
import { settings } from '../core/settings'
import { afterTap } from '../overlays/dialogs'
import { receiveLink } from './links'
import { outside } from './system/outside'

/** The addresses of other apps that may be opened, each with the site that shows the same page. */
const APP_PAGES: [address: RegExp, site: string][] = [
  [/^instagram:\/\/user\?username=([\w.]+)$/, 'https://www.instagram.com/'],
  [/^fb:\/\/profile\/([\w.]+)$/, 'https://www.facebook.com/'],
  [
    /^fb:\/\/facewebmodal\/f\?href=https:\/\/(?:www\.|m\.)?facebook\.com\/(\S*)$/,
    'https://www.facebook.com/',
  ],
  [/^pinterest:\/\/user\/([\w.]+)\/?$/, 'https://www.pinterest.com/'],
  [/^twitter:\/\/user\?screen_name=(\w+)$/, 'https://twitter.com/'],
]

const isOwn = (url: string) => parseAddress(url).scheme === settings().appUriScheme

/** Many addresses were typed by other people, so whatever is not known here is refused. */
async function openableForm(url: string) {
  if (isWebAddress(url) || ['mailto', 'tel', 'sms'].includes(parseAddress(url).scheme)) return url
  const plain = url.replace(/%3A/gi, ':').replace(/%2F/gi, '/')
  for (const [address, site] of APP_PAGES) {
    const page = address.exec(plain)?.[1]
    if (page !== undefined) return outside.openableForm(url, site + page)
  }
  return null
}

export const canOpenUrl = async (url: string) => isOwn(url) || (await openableForm(url)) !== null

/** Resolves with whether the address was opened. */
export async function openUrl(url: string): Promise<boolean> {
  if (isOwn(url)) {
    receiveLink(url)
    return true
  }
  const address = await openableForm(url)
  if (!address) return false
  return (await afterTap(() => outside.open(address).then(() => true)).catch(() => false)) ?? false
}
