import { PASSWORD_MIN_LENGTH } from '../../../contract/people/account'
import type { ToastOptions } from '../../store/alerts/toastAction'
import { VALIDATE_FULL_NAME_MIN_LENGTH } from '../../store/vocabulary/limits'
import type { LocalPicture } from '../me/ownPictures'
import { validateEmail, validateFullName, validateMinLength } from './formValidators'

export interface EmailForm {
  email: string
  password: string
  fullName: string
  profilePic?: LocalPicture
}

export type EmailField = keyof EmailForm

interface Rule {
  field: EmailField
  holds(form: Partial<EmailForm>): boolean
  toast: ToastOptions
}

/** In the order in which they are checked. */
const RULES: Rule[] = [
  {
    field: 'email',
    holds: ({ email }) => validateEmail(email),
    toast: { mfKey: 'page.email_login.validation.invalid_email' },
  },
  {
    field: 'password',
    holds: ({ password }) => validateMinLength(password, PASSWORD_MIN_LENGTH),
    toast: {
      mfKey: 'page.email_login.validation.min_length_password',
      mfArgs: { LENGTH: PASSWORD_MIN_LENGTH },
    },
  },
  {
    field: 'fullName',
    holds: ({ fullName }) => validateFullName(fullName),
    toast: {
      mfKey: 'page.email_login.validation.invalid_name',
      mfArgs: { LENGTH: VALIDATE_FULL_NAME_MIN_LENGTH },
    },
  },
  {
    field: 'profilePic',
    holds: ({ profilePic }) => profilePic !== undefined,
    toast: { mfKey: 'page.email_login.validation.invalid_profile_pic' },
  },
]

/** The first rule that a form breaks. Only the fields that it has are checked, empty ones included. */
export function firstProblemOf(form: Partial<EmailForm>) {
  const broken = RULES.find(({ field, holds }) => field in form && !holds(form))
  return broken && { field: broken.field, toast: { ...broken.toast, preset: 'center' } as const }
}
