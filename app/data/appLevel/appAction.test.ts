import { beforeEach, expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { appAction, changeSetting } from './appAction'

beforeEach(() => installTestDevice().restore)

async function launch() {
  const store = createAppStore()
  await store.dispatch(appAction.launchApp())
  return store
}

test('choices, A/B cases and the launch count survive a restart', async () => {
  const first = await launch()
  const { app, abTest } = first.getState()
  expect(app).toMatchObject({
    numberOfAppSessions: 1,
    isFirstTimeLaunchApp: true,
    distanceUnit: 'mi',
    imageAutoDownloadSetting: 'Wi-Fi and Mobile',
    videoMuted: false,
  })
  expect(abTest.abTestRadar).not.toBeNull()
  await first.dispatch(appAction.onSelectDistanceUnit('km'))
  await first.dispatch(appAction.changeImageAutoDownloadSetting('Never'))
  await first.dispatch(changeSetting('videoMuted', true))
  expect(first.getState().app.videoMuted).toBe(true)

  const second = (await launch()).getState()
  expect(second.abTest).toEqual(abTest)
  expect(second.app).toMatchObject({
    numberOfAppSessions: 2,
    isFirstTimeLaunchApp: false,
    firstTimeLaunchAppTimestamp: app.firstTimeLaunchAppTimestamp,
    distanceUnit: 'km',
    imageAutoDownloadSetting: 'Never',
    videoMuted: true,
  })
})

test.each([
  ['tolvane://facebookads?campaign=spring%20sale&channel=feed', 'spring sale'],
  ['tolvane://facebookads', null],
  ['tolvane://product?campaign=spring', null],
  ['https://facebookads?campaign=spring', null],
])('after the deferred link %s the campaign is %s, also at the next start', async (link, campaign) => {
  const store = await launch()
  store.dispatch(appAction.handleDeferredAppLinkFromFacebook(link))
  expect(store.getState().privUser.facebookCampaign).toBe(campaign)
  expect((await launch()).getState().privUser.facebookCampaign).toBe(campaign)
})

test.each([
  ['Wi-Fi and Mobile', 'cell', true],
  ['Wi-Fi and Mobile', 'none', false],
  ['Wi-Fi', 'wifi', true],
  ['Wi-Fi', 'cell', false],
  ['Never', 'wifi', false],
] as const)(
  'with the setting %s on %s, pictures load by themselves: %s',
  async (setting, connectivityType, loads) => {
    const store = createAppStore()
    store.dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType }))
    await store.dispatch(appAction.changeImageAutoDownloadSetting(setting))
    expect(store.getState().app.imageCanFetchFromRemote).toBe(loads)
  },
)
