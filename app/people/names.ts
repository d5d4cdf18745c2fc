import type { RecordOf } from '../../contract/records'

type Person = RecordOf<'tolvane_user'> | null | undefined

// Somebody who is not known yet has the empty name.

/** What a shop, and the listings in it, are signed with: the keeper's own name unless the shop has one. */
export const shopNameOf = (person: Person) => person?.displayFullName ?? person?.display_full_name ?? ''

// Chats and questions about money name the person. A shop can be called whatever would mislead there.

export const fullNameOf = (person: Person) =>
  (person?.shop_name ? person.display_full_name : shopNameOf(person)) ?? ''

export const firstNameOf = (person: Person) =>
  (person?.shop_name
    ? person.display_first_name
    : (person?.displayFirstName ?? person?.display_first_name)) ?? ''
