import { expect, test } from 'vitest'
import { readVCards } from './vCard'

const card = (...lines: string[]) => ['BEGIN:VCARD', ...lines, 'END:VCARD', ''].join('\r\n')

test.each([
  [
    'version 2.1 with an encoded name over two lines, and a photo that ends in "="',
    card(
      'N;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:M=C3=',
      '=BCller;Zo=C3=AB;;;',
      'PHOTO;ENCODING=BASE64;JPEG:/9j/',
      ' 4AAQ==',
      'TEL;CELL;PREF:07400 123456',
    ),
    {
      displayName: 'Zoë Müller',
      givenName: 'Zoë',
      phoneNumbers: [{ number: '07400 123456', type: 'mobile' }],
    },
  ],
  [
    'version 3 with groups, a folded line and escapes',
    card(
      'N:King\\;Noel;Ada;Augusta;;',
      'FN:Ada\\, Countess of',
      '  Lovelace',
      'item1.EMAIL;type=INTERNET:ada@example.com',
      'item2.tel;type=WORK;type=VOICE:020 7946 0018',
      'TEL:',
    ),
    {
      displayName: 'Ada, Countess of Lovelace',
      middleName: 'Augusta',
      familyName: 'King;Noel',
      emailAddresses: ['ada@example.com'],
      phoneNumbers: [{ number: '020 7946 0018', type: 'work' }],
    },
  ],
  [
    'version 4 of a firm, with addresses for numbers',
    card(
      'ORG:Bike Shed;Repairs',
      'TEL;VALUE=uri;LABEL="a:b";TYPE="voice,home":tel:+1-202-555-0143',
      'TEL:112',
    ),
    {
      displayName: 'Bike Shed',
      phoneNumbers: [
        { number: '+1-202-555-0143', type: 'home' },
        { number: '112', type: 'others' },
      ],
    },
  ],
])('%s', (_, text, expected) => {
  expect(readVCards(text)).toMatchObject([expected])
})

test('cards stay apart, and what is no card or reaches nobody is left out', () => {
  const text = `TEL:0\n${card('FN:A', 'TEL:1')}${card('FN:Nobody')}${card('FN:B', 'EMAIL:b@example.com')}`
  expect(readVCards(text).map((one) => [one.displayName, one.phoneNumbers.length])).toEqual([
    ['A', 1],
    ['B', 0],
  ])
})
