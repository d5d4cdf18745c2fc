import { appConfig } from '../../config/appConfig'

/** An address does not end with the punctuation of the sentence around it. */
const WEB_ADDRESS = /(\bhttps?:\/\/[^\s<>"]*[^\s<>".,;:!?'’”)\]])/i

/** A text in pieces: those at odd places are its web addresses. */
export const splitAtWebAddresses = (text: string): string[] => text.split(WEB_ADDRESS)

/** Whether the address is one of ours that the app itself shows, as those that Android hands to it. */
export const isOfApp = (address: string): boolean =>
  address.startsWith(appConfig.universalLinkRootUrl) &&
  /^((s|l|open|groups)\/|.*\/i\/)/.test(address.slice(appConfig.universalLinkRootUrl.length))
