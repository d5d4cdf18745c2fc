import { mkdir, writeFile } from 'node:fs/promises'
import { expect, onTestFinished } from 'vitest'
import type { Setup } from '../../phone/native/machine'
import { startPhone } from '../../phone/phone'
import { pageOf } from '../../phone/picture'
import { runSql } from '../../testing/backstage'
import { keptLogin } from '../../testing/keptSession'
import { backendOrigin, type Person } from '../../testing/people'
import { SCREENSHOTS } from '../phone/phone'

interface PhoneOptions extends Partial<Setup> {
  /** Who logged in on this phone at an earlier visit. */
  as?: Person
}

let phonesOpened = 0

/**
 * Starts the app on an Android phone that has allowed what the start asks for. The test fails if React complains, an
 * error occurs, or the app does what a phone would refuse. A failed test saves the screen as an HTML page.
 */
export async function openAndroid({ as: person, ...given }: PhoneOptions = {}) {
  const { secrets, stored } = person ? await keptLogin(person) : {}
  const phone = await startPhone(backendOrigin(), {
    permissions: { location: 'granted', notifications: 'granted' },
    secrets: new Map(Object.entries(secrets ?? {})),
    stored: new Map(Object.entries(stored ?? {})),
    ...given,
  })
  const number = ++phonesOpened
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') {
      await mkdir(SCREENSHOTS, { recursive: true })
      await writeFile(`${SCREENSHOTS}/${task.name.replace(/\W+/g, '-')}-${number}.html`, pageOf(phone))
    }
    phone.stop()
    expect(phone.complaints).toEqual([])
  })
  return phone
}

/**
 * Waits until notifications reach the person's phone: it has registered, and listens for events, over which they come
 * without Firebase. The person must be logged in on this phone alone.
 */
export const takesNotifications = ({ id }: Person) =>
  expect
    .poll(
      () => runSql`
        select from push_device join session on digest = session_digest join event_connection using (person_id)
        where person_id = ${id}`,
    )
    .toHaveLength(1)

/** Offers 20 in an open chat. */
export async function offerInPerson(
  phone: Awaited<ReturnType<typeof openAndroid>>,
  payment: 'Cash' | 'PayPal',
) {
  await phone.press('Make Offer')
  await phone.until(() => phone.native.focusedField(), 'the keyboard')
  phone.native.typeText('20')
  await phone.press('Offer')
  await phone.press('Exchange in person')
  await phone.press('Offer')
  await phone.press(payment)
}
