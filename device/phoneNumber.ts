import { facility } from './facility'

export const PhoneNumberModule = facility('PhoneNumberModule', {
  /** The display form of "+<digits>"; the text itself when it is no number. */
  async formatAsInternational(text: string) {
    const library = await import('libphonenumber-js/min').catch(() => undefined)
    return library?.parsePhoneNumberFromString(text)?.formatInternational() ?? text
  },
})
