import { VALIDATE_FULL_NAME_MIN_LENGTH } from '../../store/vocabulary/limits'

type Typed = string | null | undefined

const MOBILE_NUMBER_MIN_LENGTH = 8

// The separators are required: were they optional, a long text that does not match would take for ever.
const EMAIL_PATTERN = /^\w+([.+-]\w+)*@\w+([.+-]\w+)*\.\w{2,}$/

export const validateMinLength = (text: Typed, minimum: number): boolean =>
  typeof text === 'string' && text.trim().length >= minimum

export const validateNotEmpty = (text: Typed): boolean => validateMinLength(text, 1)

export const validateEmpty = (text: Typed): boolean => !validateNotEmpty(text)

export const validateNumber = (text: Typed): boolean => /^\d+$/.test(text ?? '')

export const validateMobileNumber = (text: Typed): boolean =>
  validateNumber(text) && validateMinLength(text, MOBILE_NUMBER_MIN_LENGTH)

export const validateEmail = (text: Typed): boolean => EMAIL_PATTERN.test(text ?? '')

/** Checks the length alone. `validateFullName` in `contract/people/nameRules.ts` refuses reserved names. */
export const validateFullName = (text: Typed): boolean =>
  validateMinLength(text, VALIDATE_FULL_NAME_MIN_LENGTH)
