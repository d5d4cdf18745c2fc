import { test } from 'vitest'
import { dealThroughCrashes } from '../../testing/ownBackend/crashes'

test('a back end that is killed again and again loses and doubles no step of a deal', async () => {
  await dealThroughCrashes()
}, 1_800_000)
