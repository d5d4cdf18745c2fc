import { expect, test } from 'vitest'
import { validateEmail, validateFullName, validateMobileNumber } from './formValidators'

test.each([
  [validateEmail, 'ada.king+shop@mail.example.co.uk', true],
  [validateEmail, 'a@b.photography', true],
  [validateEmail, 'a@b.c', false],
  [validateEmail, 'ada@localhost', false],
  [validateEmail, 'ada..king@example.com', false],
  [validateEmail, ' ada@example.com', false],
  [validateMobileNumber, '12345678', true],
  [validateMobileNumber, '1234567', false],
  [validateMobileNumber, ' 12345678', false],
  [validateFullName, 'Al', true],
  [validateFullName, ' A ', false],
  [validateFullName, null, false],
])('%o of %j is %s', (validate, text, isValid) => {
  expect(validate(text)).toBe(isValid)
})

test('a long text that is no address is refused at once', () => {
  const start = performance.now()
  expect(validateEmail(`${'a'.repeat(20_000)}@${'ab.'.repeat(20_000)}!`)).toBe(false)
  expect(performance.now() - start).toBeLessThan(500)
})
