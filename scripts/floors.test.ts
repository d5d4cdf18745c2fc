import { expect, test } from 'vitest'
import { objectionTo } from './floors'

test.each([
  ['app/feeds/grid/Cell.tsx', '../lists/state', null],
  ['app/feeds/grid/Cell.tsx', '../../account/me/blocking', null],
  ['backend/feeds/page.ts', '../../contract/listings/feeds', null],
  ['app/account/me/blocking.ts', '../../feeds/lists/state', 'app/feeds is not below app/account'],
  ['app/home/FeedPage.tsx', '../profile/ProfilePage', 'app/profile is not below app/home'],
  ['contract/listings/feeds.ts', '../../device/core/ids', 'device is not below contract'],
  ['app/data/road/client.ts', '../../../backend/routes', 'share it through contract/'],
  ['backend/routes.ts', '../device/core/ids', 'share it through contract/'],
  ['app/attic/box.ts', '../store/action', 'app/attic is on no floor'],
])('%s importing %s: %s', (file, specifier, objection) => {
  expect(objectionTo(file, specifier)).toEqual(objection && expect.stringContaining(objection))
})
