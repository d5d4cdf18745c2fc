import { expect, test } from 'vitest'
import { faultOfPasswordChange } from './passwordChange'

test.each([
  ['', '', '', 'fill_current_password'],
  ['old', '', '', 'fill_new_password'],
  ['old', 'short', '', 'fill_confirm_password'],
  ['old', ' 1234567', 'other', 'min_length_password'],
  ['old', '        ', '        ', 'min_length_password'],
  ['old', '12345678', '12345678 ', 'password_not_match'],
  ['12345678', '12345678', '12345678', 'same_password'],
  [' ', '12345678', '12345678', undefined],
])('changing %j to %j, confirmed as %j: %s', (current, next, confirmation, alert) => {
  expect(faultOfPasswordChange({ current, next, confirmation })?.alert).toBe(alert)
})
