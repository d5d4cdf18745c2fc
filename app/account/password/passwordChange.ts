import { PASSWORD_MIN_LENGTH } from '../../../contract/people/account'
import { validateMinLength } from '../signIn/formValidators'

/** The three fields, exactly as typed. */
export interface PasswordChange {
  current: string
  next: string
  confirmation: string
}

/** The first rule that the form breaks: the field to mend, and the end of its alert's key. */
export function faultOfPasswordChange({ current, next, confirmation }: PasswordChange) {
  if (!current) return { field: 'current', alert: 'fill_current_password' } as const
  if (!next) return { field: 'next', alert: 'fill_new_password' } as const
  if (!confirmation) return { field: 'confirmation', alert: 'fill_confirm_password' } as const
  if (!validateMinLength(next, PASSWORD_MIN_LENGTH))
    return { field: 'next', alert: 'min_length_password' } as const
  if (next !== confirmation) return { field: 'confirmation', alert: 'password_not_match' } as const
  if (next === current) return { field: 'next', alert: 'same_password' } as const
  return null
}
