import { expect, test } from 'vitest'
import { startApp } from '../../testing/app/startApp'
import { storage } from '../store/storage/storage'
import { openSocialPage, SOCIAL_PAGES } from './socialPages'

// biome-ignore format: one row a line
test.each([
  ['snapchat', 'setTolvaneSnapchat', '../login?next=x', 'https://www.snapchat.com/add/..%2Flogin%3Fnext%3Dx'],
  ['instagram', 'setTolvaneInstagram', 'tolvane', 'https://www.instagram.com/tolvane'],
  ['instagram', 'setTolvaneInstagram', 'tolvane&follow=other', undefined],
  ['facebook', 'setTolvaneFacebookUrl', 'https://facebook.com/a', 'https://www.facebook.com/a'],
  ['facebook', 'setTolvaneFacebookUrl', 'http://facebook.com/a', undefined],
] as const)('the row of %s, after %s("%s"), opens %s', async (network, setter, value, address) => {
  const { dispatch, device } = await startApp()
  await storage[setter](value)
  for (const page of SOCIAL_PAGES) if (page.mfKey.endsWith(network)) await dispatch(openSocialPage(page))
  expect([device.opened[0], device.dialogs().length]).toEqual([address, address ? 0 : 1])
})
