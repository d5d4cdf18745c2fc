/** An address does not end with the punctuation of the sentence around it. */
const WEB_ADDRESS = /(\bhttps?:\/\/[^\s<>"]*[^\s<>".,;:!?'’”)\]])/i

/** A text in pieces: those at odd places are its web addresses. */
export const splitAtWebAddresses = (text: string): string[] => text.split(WEB_ADDRESS)
