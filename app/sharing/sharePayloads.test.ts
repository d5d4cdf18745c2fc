import { expect, test } from 'vitest'
import type { ShareChannel } from './shareChannels'
import { type ShareKind, sharePayloadOf } from './sharePayloads'

const URL = 'https://tolvane.example/s/abc?a=1&b=2'
const subject = { URL, NAME: 'Ada', PRODUCT_NAME: 'Bicycle', SENDER_FULL_NAME: 'Tom' }

test.each<[ShareKind, ShareChannel, title: string, content: RegExp, isHtml: boolean]>([
  ['my_item', 'email', "I've shared this on Tolvane!", /<strong>Bicycle<\/strong>/, true],
  ['other_user_item', 'twitter', '', /^I found this on Tolvane!\nhttps:.*&b=2$/, false],
  ['other_user_item', 'copy_link', '', /^$/, false],
  ['me', 'sms', '', /^Check out my shop.*\nhttps:/, false],
  ['other_user', 'email', 'Check out this shop on Tolvane!', /<strong>Ada<\/strong>/, true],
  ['group', 'whatsapp', 'Check out our ‘Ada’ group on Tolvane!', /^Check out our ‘Ada’.*&b=2 /s, false],
  ['group', 'email', 'Check out our ‘Ada’ group on Tolvane!', /^Hey,.*\nTom$/s, false],
  ['chat', 'email', "Quick help with this 'Bicycle'", /^Hey,.*‘Bicycle’.*\nTom$/s, false],
  ['mutual_aid', 'email', 'I can help!', /get in touch\.\nhttps:/, true],
  ['app', 'email', '', /^Hey, check out Tolvane.*&b=2$/, false],
])('%s by %s', (kind, channel, title, content, isHtml) => {
  expect(sharePayloadOf(kind, channel, subject)).toEqual({
    channel,
    url: URL,
    title,
    content: expect.stringMatching(content),
    channelOptions: isHtml ? { isHTMLContent: true } : undefined,
  })
})

test.each<[ShareKind, string]>([
  ['my_item', '&#60;a href=&#34;x&#34;&#62;R&#38;B&#39;s'],
  ['other_user_item', '&#60;a href=&#34;x&#34;&#62;R&#38;B&#39;s'],
  ['other_user', '&#60;a href=&#34;x&#34;&#62;R&#38;B&#39;s'],
  ['group', `‘<a href="x">R&B's’`],
])('a name is escaped in a mail about %s exactly when that is HTML', (kind, written) => {
  const name = `<a href="x">R&B's`
  expect(sharePayloadOf(kind, 'email', { URL, NAME: name, PRODUCT_NAME: name }).content).toContain(written)
})
