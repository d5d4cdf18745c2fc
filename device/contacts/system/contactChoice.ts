import { settings } from '../../core/settings'
import { SystemActionSheet } from '../../overlays/dialogs'
import { chooseFiles } from '../../storage/system/chooseFiles'
import type { Card } from './vCard'

type Property = 'name' | 'tel' | 'email'

declare global {
  interface Navigator {
    /** The phone's own contact picker, which few browsers offer. */
    contacts?: {
      select(
        wanted: Property[],
        options: { multiple: boolean },
      ): Promise<Partial<Record<Property, string[]>>[]>
    }
  }
}

async function fromPicker(): Promise<Card[]> {
  const picked = (await navigator.contacts?.select(['name', 'tel', 'email'], { multiple: true })) ?? []
  return picked.map(({ name = [], tel = [], email = [] }) => ({
    // The picker tells neither the parts of a name nor the kind of a number.
    displayName: name[0] ?? '',
    givenName: '',
    middleName: '',
    familyName: '',
    emailAddresses: email,
    phoneNumbers: tel.map((number) => ({ number, type: 'others' })),
  }))
}

async function fromFiles(): Promise<Card[]> {
  const files = await chooseFiles({ accept: '.vcf,text/vcard,text/x-vcard', multiple: true })
  const { readVCards } = await import('./vCard')
  return (await Promise.all(files.map((file) => file.text()))).flatMap(readVCards)
}

/** Asks which contacts the app may see. There are none when the person cancels. */
export function chooseContacts(): Promise<Card[]> {
  const { text } = settings()
  const ways = [
    ...(navigator.contacts ? [{ mfKey: 'device.contacts.pick', choose: fromPicker }] : []),
    { mfKey: 'device.contacts.import', choose: fromFiles },
  ]
  return new Promise((resolve) =>
    SystemActionSheet.show(
      {
        title: text('device.contacts.title'),
        options: [...ways.map(({ mfKey }) => text(mfKey)), text('verb.cancel')],
        cancelButtonIndex: ways.length,
      },
      (index) => resolve(ways[index]?.choose() ?? []),
    ),
  )
}
