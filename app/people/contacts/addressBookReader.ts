import { type Contact, ContactModule } from '../../../device/contacts/contacts'
import { deviceState } from '../../../device/core/facility'
import { AppState } from '../../../device/phone/appState'
import type { AddressBookContact } from '../friends'

/** A read that has kept callers waiting this long no longer keeps the next one from starting. */
const PATIENCE_MS = 10_000

type Answer = [contacts: Contact[], error?: unknown]

interface Reading {
  isRunning: boolean
  firstWaitAt?: number
  waiting: ((...answer: Answer) => void)[]
  last?: Answer
}

const reading = deviceState((): Reading => {
  // While the app is away, the person may change their contacts.
  AppState.addListener('change', (state) => state === 'background' && forget())
  return { isRunning: false, waiting: [] }
})

function forget() {
  reading().last = undefined
}

function answerAll(state: Reading, answer: Answer) {
  for (const callback of state.waiting.splice(0)) setTimeout(() => callback(...answer))
}

function getAll(request: { tolvaneUserCountryIso?: string | null; callback(...answer: Answer): void }) {
  const state = reading()
  state.waiting.push(request.callback)
  if (state.last) return answerAll(state, state.last)
  if (state.isRunning) {
    state.firstWaitAt ??= Date.now()
    state.isRunning = Date.now() - state.firstWaitAt < PATIENCE_MS
    return
  }
  state.isRunning = true
  ContactModule.getAll(request.tolvaneUserCountryIso, (...answer) => {
    Object.assign(state, { isRunning: false, firstWaitAt: undefined, last: answer })
    answerAll(state, answer)
  })
}

const rowsOf = (contact: Contact): AddressBookContact[] =>
  contact.phoneNumbers.flatMap(({ number, e164, is_mobile }) =>
    e164
      ? {
          given_name: contact.givenName ?? '',
          middle_name: contact.middleName ?? '',
          family_name: contact.familyName ?? '',
          display_name: contact.displayName,
          raw_phone_number: number,
          e164,
          email: contact.emailAddresses[0] ?? null,
          is_mobile,
        }
      : [],
  )

/** One row for each number that can be dialled. */
const fetchAll = (tolvaneUserCountryIso: string | null) =>
  new Promise<AddressBookContact[]>((resolve, reject) =>
    getAll({
      tolvaneUserCountryIso,
      callback: (contacts, error) => (error == null ? resolve(contacts.flatMap(rowsOf)) : reject(error)),
    }),
  )

/** Digits only, beginning with the dialling code. */
function normalizedPhoneNumber(diallingCode: string, written: string): string {
  const number = written.trim()
  return (number.startsWith('+') ? number : diallingCode + number.replace(/^0+/, '')).replace(/\D/g, '')
}

/** Reads the address book once for all who ask, and keeps the answer until it is told to `forget` it. */
export const addressBookReader = { getAll, fetchAll, forget, normalizedPhoneNumber }
