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
 * Starts the app on an Android phone, which has allowed what the start asks for. A complaint of React's, an error or
 * whatever a phone would refuse fails the test, and a failed test leaves the screen as a page.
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
 * Waits until the phone of somebody who is logged in nowhere else has said where notifications reach it, and listens:
 * without Firebase they come over the event connection alone.
 */
export const takesNotifications = ({ id }: Person) =>
  expect
    .poll(
      () => runSql`
        select from push_device join session on digest = session_digest join event_connection using (person_id)
        where person_id = ${id}`,
    )
    .toHaveLength(1)
