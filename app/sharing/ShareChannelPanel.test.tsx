import { renderToStaticMarkup } from 'react-dom/server'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test } from 'vitest'
import { installTestDevice } from '../../device/testing'
import { createAppStore } from '../shell/createAppStore'
import { circleGap, ShareChannelPanel, type ShareChannelPanelProps } from './ShareChannelPanel'
import { SHARE_CHANNELS } from './shareChannels'

test.each([
  [320, 31.25],
  [360, 41.25],
  [375, 23],
  [414, 30.8],
])('circles in a window of %d stand %d apart', (width, gap) => expect(circleGap(width)).toBe(gap))

const customButtons = [{ ...SHARE_CHANNELS[0], callback() {} }]

test.each<[ShareChannelPanelProps, string[]]>([
  [{}, ['Email', 'SMS', 'Tolvane', 'Copy Link', 'Other']],
  [
    { customButtons, excludeShareChannels: ['facebook', 'sms', 'direct_chat'] },
    ['Facebook', 'Email', 'Copy Link', 'Other'],
  ],
])('where no other app is known, the panel offers what every device has: %#', (props, labels) => {
  onTestFinished(installTestDevice().restore)
  const markup = renderToStaticMarkup(
    <Provider store={createAppStore()}>
      <ShareChannelPanel mode="circle" {...props} />
    </Provider>,
  )
  expect(markup.split(/<[^>]*>/).filter(Boolean)).toEqual(labels)
})
