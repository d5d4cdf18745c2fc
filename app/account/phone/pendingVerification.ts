import { ignore } from '../../../device/core/settling'
import type { RouteDescription } from '../../navigation/routes'
import { STORAGE_LOGIN_PAGE_STATE } from '../../store/storage/storageKeys'
import { json, storedValue } from '../../store/storage/storedValue'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

export interface LoginPageState {
  /** The calling code, without "+". */
  countryCode: string
  /** The two letters of the country. */
  countryCodeText: string
  mobileNumber: string
}

/** Kept while a code is on its way, since people leave the app to read it. */
export const savedLoginPageState = storedValue(STORAGE_LOGIN_PAGE_STATE, json<LoginPageState, null>(null))

/** A number that is pasted or filled in may bring the calling code along, which must not be dialled twice. */
export const nationalDigitsOf = (text: string, countryCode: string) =>
  text
    .replace(/[^+\d]/g, '')
    .replace(new RegExp(`^(\\+|00)${countryCode}`), '')
    .replaceAll('+', '')

const withoutLeadingZeros = (digits: string) => digits.replace(/^0+/, '')

export function makeVerificationPropsFromLoginPageState(state: LoginPageState) {
  const countryCode = withoutLeadingZeros(state.countryCode)
  const username = countryCode + withoutLeadingZeros(state.mobileNumber)
  return { countryCode, username, countryCodeText: state.countryCodeText }
}

/** The screens to present at the start when the app was closed while it waited for a code. */
export async function loadPendingVerification(): Promise<RouteDescription[] | null> {
  const state = await savedLoginPageState.get().catch(ignore)
  if (typeof state?.countryCode !== 'string' || typeof state.mobileNumber !== 'string') return null
  return [
    { routeName: PAGE_NAMES.LOGIN_PAGE, routeProps: { initialState: state, shouldFocusInitially: false } },
    {
      routeName: PAGE_NAMES.VERIFICATION_PAGE,
      routeProps: { ...makeVerificationPropsFromLoginPageState(state), shouldFocusInitially: false },
    },
  ]
}
