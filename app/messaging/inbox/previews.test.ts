import { expect, test } from 'vitest'
import { isSystemMessage, MessageTypes } from '../../../contract/deals/messageTypes'
import { typeless } from '../../../contract/values'
import { sampleProduct, sampleTopic, sampleUser } from '../../../testing/sampleRecords'
import { translate } from '../../i18n/translate'
import type { ChatSummary } from '../messages/chatSummary'
import { itemChatPreview } from './previews'

const NAMES: Record<string, string> = { seller: 'Sam', buyer: 'Bea', member: 'Mia' }

function preview(
  viewer: string,
  summary: ChatSummary | string,
  topic: Parameters<typeof sampleTopic>[1] = {},
) {
  const metadata = typeof summary === 'string' ? summary : JSON.stringify(summary)
  return itemChatPreview(
    sampleTopic('chat', { metadata, ...topic }),
    sampleProduct('bike', { currency: 'GBP' }),
    {
      myTypedId: `tolvane_user/${viewer}`,
      payPalOffered: true,
      personOf(id) {
        const name = NAMES[typeless(id) ?? '']
        return name ? sampleUser(name, { display_first_name: name, display_full_name: `${name} T.` }) : null
      },
    },
  )
}

const from = (sender_id: string, type: string, content = '30', has_image = false) => ({
  type,
  content,
  data: { sender_id, has_image },
})

test('every step of a deal but the list of benefits has a preview for one of the two sides', () => {
  const silent = Object.values(MessageTypes)
    .filter(isSystemMessage)
    .filter((type) => !['buyer', 'seller'].some((viewer) => preview(viewer, from('buyer', type))))
  expect(silent, 'types without a text under page.inbox.message').toEqual([
    'system:paypal_benefits',
    'system:join_group',
  ])
})

test.each([
  ['seller', from('buyer', 'normal', 'Hi {NAME}'), 'Bea: Hi {NAME}'],
  ['seller', from('seller', 'normal', 'Hi'), 'Hi'],
  ['seller', from('buyer', 'normal', '', true), 'Bea T. sent an image'],
  ['buyer', from('buyer', 'normal', '', true), 'You sent an image'],
  ['buyer', from('member', 'normal', 'Pay me'), 'Guest Mia T.: Pay me'],
  ['member', from('buyer', 'normal', 'Paid!'), 'Buyer Bea T.: Paid!'],
  ['member', from('buyer', 'system:offer'), translate('interface.chat.guest')],
  ['seller', from('buyer', 'system:update_paypal_offer'), 'Bea updated their offer to £30'],
  ['buyer', from('buyer', 'system:update_paypal_offer'), 'You updated your offer to £30'],
  ['seller', from('seller', 'system:rated', 'thumb'), 'You gave Bea a thumbs up!'],
  ['buyer', from('seller', 'system:rated', 'comment'), 'Sam gave you a suggestion'],
  ['buyer', from('seller', 'system:edit_price', '£50'), 'Sam reduced the price from £50'],
  ['buyer', from('seller', 'system:join_chat', 'Mia T.'), 'Sam added Mia T. to the chat!'],
  ['buyer', { ...from('seller', 'voice'), unsupported: 'A voice message' }, 'A voice message'],
  ['buyer', from('seller', 'system:new'), translate('page.chat.label.unknown_message_type_warning')],
])('the %s sees %j as "%s"', (viewer, summary, text) => {
  expect(preview(viewer, summary)).toBe(text)
})

test("an offer reads as an update by the count of its sender's offers", () => {
  const [first, later] = ['system:offer', 'system:update_offer'].map((type) =>
    preview('buyer', from('seller', type)),
  )
  const offer = from('seller', 'system:offer')
  expect(first).not.toBe(later)
  expect(preview('buyer', offer, { counter_offer_count: 2, seller_counter_offer_count: 1 })).toBe(first)
  expect(preview('buyer', offer, { seller_counter_offer_count: 2 })).toBe(later)
})

test('the seller reads of a payment that failed that it is still to be made', () => {
  const [failed, toBePaid] = ['system:paypal_capture_failed', 'system:accept_pay_with_paypal'].map((type) =>
    preview('seller', from('seller', type)),
  )
  expect(failed).toBe(toBePaid)
})

test('a side keeps its own older preview, with that sender', () => {
  const { type, content, data } = from('buyer', 'normal', '', true)
  const summary = {
    ...from('seller', 'normal', 'Later'),
    type_seller: type,
    content_seller: content,
    data_seller: data,
  }
  expect([preview('seller', summary), preview('buyer', summary)]).toEqual([
    'Bea T. sent an image',
    'Sam: Later',
  ])
})

test('a summary that cannot be read gives way to the cached message', () => {
  expect(preview('buyer', '{"type', { cached_message: 'Hello', cached_message_type: 'normal' })).toBe('Hello')
})
