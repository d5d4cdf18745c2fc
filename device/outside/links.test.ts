import { expect, test, vi } from 'vitest'
import { TolvaneApplication } from '../phone/application'
import { installTestDevice } from '../testing'
import { BranchModule, takeReturn } from './links'
import { canOpenUrl, openUrl } from './openUrl'

test.each([
  ['https://tolvane.test/', null],
  ['https://tolvane.test/#shareId=group/1', null],
  ['tolvane://return_signin?token=secret', null],
  ['tolvane://feed', { pathname: '/', query: {} }],
  ['https://tolvane.test/?v_ms_eid=settings', { pathname: '/', query: { v_ms_eid: 'settings' } }],
  ['https://tolvane.test/search?q=red+chair%21', { pathname: '/search', query: { q: 'red chair!' } }],
])('started with %s', async (launch, record) => {
  installTestDevice({ links: { launch } })
  expect(await TolvaneApplication.getLastOpenUriDict()).toEqual(record && { uri: launch, ...record })
  TolvaneApplication.clearLastOpenUriDict()
  expect(await TolvaneApplication.getLastOpenUriDict()).toBeNull()
})

test.each([
  'tolvane://return_connect?merchantIdInPayPal=M',
  'https://tolvane.test/#return=tolvane%3A%2F%2Freturn_connect%3FmerchantIdInPayPal%3DM',
])('the end of a visit for which nobody waits any more is taken once: %s', async (end) => {
  installTestDevice({ links: { launch: end } })
  expect([await takeReturn(), await takeReturn()]).toEqual([{ merchantIdInPayPal: 'M' }, {}])
})

test('the parameters of a later link are announced, typed, and kept until they are cleared', async () => {
  const device = installTestDevice()
  const announced = vi.fn()
  TolvaneApplication.addListener(TolvaneApplication.EVENT_DEEP_LINK_PARAMS_RECEIVED, announced)
  device.links.open('https://tolvane.test/#shareId=topic%2F1&tolvane_chat=true&token=true&~tags=a,b&other=1')

  expect(announced).toHaveBeenCalledOnce()
  const reading = BranchModule.getLastParams()
  BranchModule.clearLastParams()
  expect(await reading).toEqual({
    shareId: 'topic/1',
    tolvane_chat: true,
    token: 'true',
    '~tags': ['a', 'b'],
  })
  expect(await BranchModule.getLastParams()).toBeNull()
})

test.each([
  ['https://example.test/a', 'https://example.test/a'],
  ['tel:+441234', 'tel:+441234'],
  ['instagram://user?username=ann', 'https://www.instagram.com/ann'],
  ['fb://facewebmodal/f?href=https://www.facebook.com/ann', 'https://www.facebook.com/ann'],
  ['fb://facewebmodal/f?href=javascript:alert(1)', null],
  ['javascript:alert(1)', null],
  [' JavaScript://example.test/%0Aalert(1)', null],
  ['data:text/html,hello', null],
  ['file:///etc/passwd', null],
  ['intent://scan/#Intent;end', null],
  ['//example.test', null],
])('opening %s', async (url, opened) => {
  const device = installTestDevice()
  expect([await canOpenUrl(url), await openUrl(url)]).toEqual([opened !== null, opened !== null])
  expect(device.opened).toEqual(opened ? [opened] : [])
})

test('an address of the app stays in the app', async () => {
  const device = installTestDevice()
  const heard = vi.fn()
  TolvaneApplication.addListener(TolvaneApplication.EVENT_URI_OPENED, heard)
  await openUrl('tolvane://settings')
  expect(heard).toHaveBeenCalledWith(expect.objectContaining({ uri: 'tolvane://settings' }))
  expect(device.opened).toEqual([])
})
