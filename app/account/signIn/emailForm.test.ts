import { expect, test } from 'vitest'
import { type EmailField, type EmailForm, firstProblemOf } from './emailForm'

const LOGIN = { email: 'ada@example.com', password: 'eight888' }
const SIGN_UP = { ...LOGIN, fullName: 'Al', profilePic: { url: 'file:///me.jpg', size: 1 } }

test.each<[Partial<EmailForm>, EmailField | undefined]>([
  [{ email: '', password: '', fullName: '', profilePic: undefined }, 'email'],
  [{ ...SIGN_UP, password: ' seven77 ', fullName: '' }, 'password'],
  [{ ...SIGN_UP, fullName: ' A ', profilePic: undefined }, 'fullName'],
  [{ ...SIGN_UP, profilePic: undefined }, 'profilePic'],
  [SIGN_UP, undefined],
  [LOGIN, undefined],
])('the first problem of %j is its %s', (form, field) => {
  expect(firstProblemOf(form)?.field).toBe(field)
})
