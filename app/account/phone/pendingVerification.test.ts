import { expect, onTestFinished, test } from 'vitest'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { installTestDevice } from '../../../device/testing'
import { STORAGE_LOGIN_PAGE_STATE } from '../../store/storage/storageKeys'
import {
  loadPendingVerification,
  makeVerificationPropsFromLoginPageState,
  nationalDigitsOf,
} from './pendingVerification'

test.each([
  ['07700 900-001', '447700900001'],
  ['+44 (0)7700 900001', '447700900001'],
  ['0044 7700 900001', '447700900001'],
  ['4477009000', '444477009000'],
])('"%s" under the calling code 44 is the account %s', (text, username) => {
  const state = { countryCode: '44', countryCodeText: 'GB', mobileNumber: nationalDigitsOf(text, '44') }
  expect(makeVerificationPropsFromLoginPageState(state).username).toBe(username)
})

test.each(['{"countryCode":', '{}', '7'])('a saved state of %s reopens nothing', async (stored) => {
  onTestFinished(installTestDevice().restore)
  await KeyValueStore.setItem(STORAGE_LOGIN_PAGE_STATE, stored)
  expect(await loadPendingVerification()).toBeNull()
})
