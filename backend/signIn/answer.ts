/** What the app is handed about somebody who has signed in. */
export interface SignedIn {
  token: string
  name?: string
  email?: string
  photo?: string
  /** Apple's id of the person. */
  user?: string
}

/** Leads back to the app, which takes an answer without a person for a cancel. */
export function answerAddress(state: string, person?: SignedIn) {
  const known = Object.entries(person ?? {}).filter(([, value]) => value)
  return `tolvane://return_signin?${new URLSearchParams([['state', state], ...known])}`
}
