import { md5Hex } from '../../core/ids'
import { browserTable } from '../../storage/system/browserTable'
import { plainStore } from '../../storage/system/storage'
import type { AddressBook, StoredContact } from './addressBook'
import { chooseContacts } from './contactChoice'

const table = browserTable<StoredContact[]>('contacts')

/** Set while there are chosen contacts. Every start looks for them, and should not have to open a database for that. */
const MARK = 'tolvane.hasContacts'

export const hasChosenContacts = async () => (await plainStore.get(MARK)) !== null

/** A browser cannot read the address book, so the app keeps the contacts that the person hands to it. */
export const addressBook: AddressBook = {
  read: async () => (await table.get('all')) ?? [],
  async add() {
    // Named by their content, so that a contact that is chosen twice is kept once.
    const chosen = (await chooseContacts()).map((card) => ({
      ...card,
      recordID: md5Hex(JSON.stringify(card)),
    }))
    if (chosen.length === 0) return false
    const byId = new Map([...(await addressBook.read()), ...chosen].map((one) => [one.recordID, one]))
    await plainStore.set(MARK, 'true')
    await table.set('all', [...byId.values()])
    return true
  },
  async forget() {
    if (!(await hasChosenContacts())) return
    await table.clear()
    await plainStore.remove([MARK])
  },
}
