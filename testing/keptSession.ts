import sharp from 'sharp'
import { backendOrigin, type Person } from './people'

/**
 * What a device has stored on which the app has run before. Half of all devices play the radar again at later starts,
 * but this is one of the others.
 */
export const USED_PHONE = {
  'tolvane:firstTimeLaunchAppAt': '1',
  'tolvane:STORAGE_AB_TEST_RADAR_WITH_FIRST_INSTALL': 'no-radar',
}

/** Without a photo the app would open on the page that asks for one. */
async function finishProfile(person: Person) {
  const create = { width: 200, height: 200, channels: 3, background: '#2A9D8F' } as const
  const { name } = await person.upload(await sharp({ create }).jpeg().toBuffer())
  await person.call('tolvane:update_user', { profile_pic_asset_name: name })
}

/**
 * What a device keeps of this person's login, each value under its name: the session, which is secret, and the rest.
 */
export async function keptLogin(person: Person) {
  const { token, id, reference, login } = person
  if (!login.tolvane_user.profilePic) await finishProfile(person)
  return {
    secrets: { 'tolvane.session': JSON.stringify({ accessToken: token, userId: id }) },
    stored: { ...USED_PHONE, 'tolvane:profileId:key': reference.id },
  }
}

/** What a browser holds after this person has logged in there, to the app of this origin. */
export async function keptSession(person: Person, origin = backendOrigin()) {
  const { secrets, stored } = await keptLogin(person)
  return storageOf(origin, { ...secrets, ...stored })
}

export const storageOf = (origin: string, values: Record<string, string>) => ({
  cookies: [],
  origins: [{ origin, localStorage: Object.entries(values).map(([name, value]) => ({ name, value })) }],
})
