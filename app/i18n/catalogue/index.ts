/*
 * Merges the text objects of the sibling modules into one flat object, and derives from it the
 * type of the keys that exist. A new module has to be both imported and spread here: the test
 * beside this file reads the folder itself, so it fails while a module's keys are absent from the
 * merged object. The order of the spreads has no effect as long as keys are unique, which the same
 * test checks by comparing sorted lists in which a duplicate would show up twice on one side and
 * once on the other.
 */
import { accountPages } from './accountPages'
import { boosts } from './boosts'
import { cars } from './cars'
import { categories } from './categories'
import { chat } from './chat'
import { chatExchanges } from './chatExchanges'
import { chatNotices } from './chatNotices'
import { chatOffers } from './chatOffers'
import { chatPayments } from './chatPayments'
import { currencies } from './currencies'
import { dialogs } from './dialogs'
import { feeds } from './feeds'
import { groups } from './groups'
import { inbox } from './inbox'
import { inboxPreviews } from './inboxPreviews'
import { interfaceTexts } from './interface'
import { listingPages } from './listingPages'
import { mutualAid } from './mutualAid'
import { nativeViews } from './nativeViews'
import { payments } from './payments'
import { permissions } from './permissions'
import { profilePages } from './profilePages'
import { safetyTips } from './safetyTips'
import { search } from './search'
import { selling } from './selling'
import { settingsPages } from './settingsPages'
import { sharing } from './sharing'
import { vocabulary } from './vocabulary'

/**
 * Every English text of the app, by message key. Texts follow ICU MessageFormat, except that
 * apostrophes are literal and `#` prints its number ungrouped. Blanks at the ends of a text matter.
 */
export const catalogue = {
  ...accountPages,
  ...boosts,
  ...cars,
  ...categories,
  ...chat,
  ...chatExchanges,
  ...chatNotices,
  ...chatOffers,
  ...chatPayments,
  ...currencies,
  ...dialogs,
  ...feeds,
  ...groups,
  ...inbox,
  ...inboxPreviews,
  ...interfaceTexts,
  ...listingPages,
  ...mutualAid,
  ...nativeViews,
  ...payments,
  ...permissions,
  ...profilePages,
  ...safetyTips,
  ...search,
  ...selling,
  ...settingsPages,
  ...sharing,
  ...vocabulary,
}

/**
 * Union of the literal keys, taken from the value itself, so that 'interface.back' is accepted and
 * a misspelt 'interface.bakc' is a compile error. Removing or renaming a key in one of the merged
 * modules narrows the union at once, and code that still names the old key stops compiling. This
 * depends on the catalogue having no wider annotation: declared as a Record of strings, its keys
 * would widen to plain string and any key would pass. The texts themselves are typed as string, so
 * the type says nothing about which arguments a text expects.
 */
export type MessageKey = keyof typeof catalogue
