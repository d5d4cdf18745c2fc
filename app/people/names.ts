import type { RecordOf } from '../../contract/records'

type Person = RecordOf<'tolvane_user'> | null | undefined

// A shop's name stands in for its keeper's. Somebody who is not known yet has the empty name.

export const fullNameOf = (person: Person) => person?.displayFullName ?? person?.display_full_name ?? ''

export const firstNameOf = (person: Person) => person?.displayFirstName ?? person?.display_first_name ?? ''
