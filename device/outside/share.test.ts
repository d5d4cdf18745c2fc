import { expect, test, vi } from 'vitest'
import { installTestDevice } from '../testing'
import { NativeShareModule } from './share'

test('each share is answered once and in order, however it ends', async () => {
  installTestDevice({ share: { sms: false, picture: false } })
  const heard = vi.fn()
  NativeShareModule.addListener(NativeShareModule.EVENT_NAME, ({ resultCode }) => heard(resultCode))
  await Promise.all([
    NativeShareModule.shareImage('file:///photo.jpg'),
    ...(['whatsapp', 'sms', 'direct_chat'] as const).map((channel) =>
      NativeShareModule.shareWithPayload({ channel }),
    ),
  ])
  expect(heard.mock.calls.flat()).toEqual([0, -1, 0, 0])
})

test('an HTML mail also has a plain form, with its link once', async () => {
  const device = installTestDevice()
  await NativeShareModule.shareWithPayload({
    channel: 'email',
    content: '<b>Tom &amp; Ann&#39;s &lt;sofa&gt;</b><br/><a href="https://t.test/s?a=1&amp;b=2">Look</a>',
    url: 'https://t.test/s?a=1&b=2',
    channelOptions: { isHTMLContent: true },
  })
  expect(device.shared).toMatchObject([{ text: "Tom & Ann's <sofa>\nhttps://t.test/s?a=1&b=2" }])
})
