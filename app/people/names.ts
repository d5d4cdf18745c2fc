import type { RecordOf } from '../../contract/records'

type Person = RecordOf<'tolvane_user'> | null | undefined

const OTHER_ALPHABET = /[^\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]/u

/** Set apart, so that a sentence which begins with a name from the right still runs from the left. */
const shown = (name = '') => (OTHER_ALPHABET.test(name) ? `\u2068${name}\u2069` : name)

/** What a shop, and the listings in it, are signed with: the keeper's own name unless the shop has one. */
export const shopNameOf = (person: Person) => shown(person?.displayFullName ?? person?.display_full_name)

// Chats and questions about money name the person. A shop can be called whatever would mislead there.

export const fullNameOf = (person: Person) =>
  person?.shop_name ? shown(person.display_full_name) : shopNameOf(person)

export const firstNameOf = (person: Person) =>
  shown(
    person?.shop_name ? person.display_first_name : (person?.displayFirstName ?? person?.display_first_name),
  )
