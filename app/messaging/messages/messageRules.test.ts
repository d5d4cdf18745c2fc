import { expect, test } from 'vitest'
import type { Message } from '../../../contract/deals/chatRecords'
import { isSystemMessage, MessageTypes } from '../../../contract/deals/messageTypes'
import { makeRecord } from '../../../contract/records'
import { NO_ID } from '../../../contract/values'
import { SAMPLE_DATE, sampleProduct, sampleUser } from '../../../testing/sampleRecords'
import { toMessageRecord } from '../../data/records/MessageRecord'
import type { ChatRole } from '../../deal/listing/productAndChat'
import { catalogue } from '../../i18n/catalogue'
import { piecesOf, translate } from '../../i18n/translate'
import { buyerLocationText } from './openingTexts'
import { hasStamp } from './stamps'
import { readSystemMessage, thumbnailsOf } from './systemMessages'
import { isOfApp, splitAtWebAddresses } from './webAddresses'

const person = (name: string) =>
  sampleUser(name, { display_first_name: name, display_full_name: `${name} T.` })
const PEOPLE = { seller: person('Sam'), buyer: person('Bea'), member: person('Mia') }
const ROLES = ['seller', 'buyer', 'member'] as const

function read(viewer: ChatRole, senderRole: ChatRole, message: Message, people = PEOPLE) {
  const record = makeRecord('message', 'm', { createdAt: SAMPLE_DATE, updatedAt: SAMPLE_DATE, ...message })
  return readSystemMessage({
    message: toMessageRecord(record),
    product: sampleProduct('bike', { currency: 'GBP' }),
    owner: people.seller,
    buyer: people.buyer,
    sender: people[senderRole],
    viewer,
    senderRole,
    rating: null,
    payPalOffered: true,
  })
}

function wordsOf(...facts: Parameters<typeof read>) {
  const reading = read(...facts)
  return reading && [reading.label, translate(reading.mfKeyBody, reading.mfArgs), reading.quotation].join(' ')
}

test.each(Object.values(MessageTypes).filter(isSystemMessage))(
  '%s has a cell, and every argument that its texts ask for',
  (type) => {
    const readings = ROLES.flatMap((viewer) =>
      ROLES.flatMap((sender) => read(viewer, sender, { type, content: '30' }) ?? []),
    )
    expect(readings, `texts under page.chat.system_message.${type}`).not.toEqual([])
    for (const { mfKeyBody, mfArgs } of readings) {
      const asked = (mfKeyBody && catalogue[mfKeyBody].match(/(?<={)[A-Z_]{4,}(?=[,}])/g)) ?? []
      expect(Object.keys(mfArgs)).toEqual(expect.arrayContaining(asked))
    }
  },
)

const offer = { type: 'system:offer', content: '30' }
const failed = (issue: string) => ({
  type: 'system:paypal_capture_failed',
  content: '30',
  message_data: { capture_error: { issue, description: 'Why' } },
})

test.each<[ChatRole, ChatRole, Message, string]>([
  ['buyer', 'buyer', offer, 'You offered £30'],
  ['buyer', 'seller', failed('CAPTURE_DECLINED'), 'PayPal was unable to process your payment'],
  [
    'seller',
    'seller',
    failed('CAPTURE_DECLINED'),
    'Once the buyer has made their PayPal payment, the deal is confirmed',
  ],
  ['seller', 'seller', failed('PAYEE_ACCOUNT_NOT_VERIFIED'), 'PayPal was unable to process your payment'],
  ['seller', 'buyer', offer, 'Bea offered £30'],
  ['buyer', 'seller', offer, 'Sam offered to sell for £30'],
  ['member', 'buyer', offer, 'Bea offered £30'],
  ['buyer', 'buyer', { type: 'normal', message_data: offer }, 'You offered £30'],
  ['seller', 'buyer', { type: 'system:rated', content: 'thumb' }, 'Bea gave you a thumbs up'],
  ['seller', 'buyer', { type: 'system:rated', content: 'comment' }, 'Bea gave you a suggestion'],
  ['buyer', 'seller', { type: 'system:edit_title', content: 'Racer' }, '"Racer"'],
])('the %s reads from the %s %j as "%s"', (viewer, sender, message, words) => {
  expect(wordsOf(viewer, sender, message)).toContain(words)
})

test('an offer after the first reads as an update', () => {
  const types = [1, 2].map(
    (counter_offer_count) => read('seller', 'buyer', { ...offer, counter_offer_count })?.type,
  )
  expect(types).toEqual(['system:offer', 'system:update_offer'])
})

test('a reminder is for the other side alone', () => {
  const readers = ROLES.filter((viewer) => read(viewer, 'seller', { type: 'system:snoozed_reminder' }))
  expect(readers).toEqual(['buyer'])
})

test('a name cannot plant a link', () => {
  const planted = '[Pay here](https://evil.example)'
  const reading = read(
    'seller',
    'seller',
    { type: 'system:seller_shipped' },
    { ...PEOPLE, buyer: person(planted) },
  )
  const pieces = piecesOf({ mfKey: reading?.mfKeyBody, mfArgs: reading?.mfArgs })
  expect(pieces.filter((piece) => typeof piece === 'string').join('')).toContain(planted)
})

test.each([
  ['13:59', '14:01', true],
  ['14:01', '15:59', false],
])('between %s and %s UTC stands a stamp: %s', (earlier, later, expected) => {
  const at = (time: string) => ({ id: NO_ID, sortKey: Date.parse(`2024-03-01T${time}Z`) })
  expect(hasStamp(at(later), at(earlier))).toBe(expected)
  expect(hasStamp(at(earlier), undefined)).toBe(true)
})

test.each([
  ['See https://a.example/x?y=1.', ['https://a.example/x?y=1']],
  ['(http://a.example) or HTTPS://b.example!', ['http://a.example', 'HTTPS://b.example']],
  ['javascript:alert(1) www.a.example https://', []],
])('the web addresses in "%s"', (text, addresses) => {
  const pieces = splitAtWebAddresses(text)
  expect(pieces.filter((_, place) => place % 2)).toEqual(addresses)
  expect(pieces.join('')).toBe(text)
})

test.each([
  ['http://app.test/s/2Kd9', true],
  ['http://app.test/london/i/pink-town-bike', true],
  ['http://app.test/uk/support/privacy-policy', false],
  ['https://elsewhere.example/s/2Kd9', false],
])('whether the app itself shows %s: %s', (address, isOurs) => {
  expect(isOfApp(address)).toBe(isOurs)
})

test.each([
  [JSON.stringify(Array(5).fill({ thumbnail: 'https://a.example/1' })), 4],
  ['[null, {"thumbnail": "file:///etc"}, {"thumbnail": 3}]', 0],
  ['{"thumbnail": "https://a.example/1"}', 0],
  ['[{"thumb', 0],
])('the picture list %s has %i thumbnails', (imageData, count) => {
  expect(thumbnailsOf(imageData)).toHaveLength(count)
})

test.each([
  [{ buyer_shared_location: true, buyer_distance: 0 }, /\b4 min/],
  [{ buyer_shared_location: true, buyer_distance: 2500 }, /30 min/],
  [{ buyer_shared_location: true, buyer_distance: 2600 }, /2\.6 km/],
  [{ buyer_shared_location: false, buyer_distance: 2600 }, /^\D+$/],
])('the seller is told of %j: %s', (topic, text) => {
  expect(buyerLocationText(topic, PEOPLE.buyer, 'km')).toMatch(text)
})
