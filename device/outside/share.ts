import { deviceEvents, deviceState, facility } from '../core/facility'
import { ignore, queue } from '../core/settling'
import { afterTap } from '../overlays/dialogs'
import { platform } from '../phone/platform'
import { copyText } from './clipboard'
import { openUrl } from './openUrl'
import { type Message, type Sharing, sharing } from './system/sharing'

export interface SharePayload {
  channel: keyof typeof WAYS
  title?: string | null
  content?: string | null
  url?: string | null
  channelOptions?: { isHTMLContent?: boolean }
  e164?: string | null
}

export interface ShareResult {
  platform: 'android' | 'ios'
  completed: boolean
  /** Whether the share was completed, in Android's form: -1 if it was, otherwise 0. */
  resultCode: number
}

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

const plainTextOf = (html: string) =>
  html
    .replace(/<a\s[^>]*?href=(["'])(.*?)\1[^>]*>.*?<\/a>/gis, '$2')
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#(x[\da-f]+|\d+)|(\w+));/gi, (entity, code, name) =>
      code ? String.fromCodePoint(Number(`0${code}`)) : (ENTITIES[name] ?? entity),
    )

function messageOf({ title, content, url, channelOptions, e164 }: SharePayload): Message {
  const html = channelOptions?.isHTMLContent && content ? content : undefined
  const plain = html ? plainTextOf(html) : (content ?? '')
  const text = url && !plain.includes(url) ? `${plain} ${url}`.trim() : plain
  return { title: title ?? '', text, html, url: url ?? '', e164: e164 ?? undefined }
}

type Way = (message: Message) => Promise<boolean | undefined>

const bySystem =
  (channel: Exclude<keyof Sharing, 'picture'>): Way =>
  (message) =>
    afterTap(() => sharing[channel](message))

const WAYS = {
  copy_link: ({ text, url }) => copyText(url || text),
  facebook: ({ url }) => openUrl(`https://www.facebook.com/sharer/sharer.php?u=${encodeURIComponent(url)}`),
  twitter: ({ text }) => openUrl(`https://twitter.com/intent/tweet?text=${encodeURIComponent(text)}`),
  async instagram({ text, url }) {
    // Instagram takes no text from other apps, so the person pastes the link.
    await copyText(url || text)
    return openUrl('https://www.instagram.com/')
  },
  native_share: bySystem('native_share'),
  email: bySystem('email'),
  sms: bySystem('sms'),
  whatsapp: bySystem('whatsapp'),
  messenger: bySystem('messenger'),
  // The app's own chats are none of the device's business.
  direct_chat: async () => false,
} satisfies Record<string, Way>

const events = deviceEvents<{ shareCompleted: [ShareResult] }>()

/** Shares run one after another: the system has one share sheet, and a caller takes the first event that comes. */
const shares = deviceState(queue)

const share = (work: () => Promise<boolean | undefined>) =>
  shares()(async () => {
    const completed = (await work().catch(ignore)) ?? false
    const result: ShareResult = { platform: platform.OS, completed, resultCode: completed ? -1 : 0 }
    events.emit('shareCompleted', result)
    return result
  })

const shareFile = (localUrl: string) => share(() => afterTap(() => sharing.picture(localUrl)))

/** Every share resolves with its result, never rejects, and sends that result as one event. */
export const NativeShareModule = facility('NativeShareModule', {
  EVENT_NAME: 'shareCompleted',
  addListener: events.addListener,
  shareWithPayload: (payload: SharePayload) => share(async () => WAYS[payload.channel](messageOf(payload))),
  shareImage: shareFile,
  v2_copyLink: copyText,
})

export const InstagramModule = facility('InstagramModule', { shareProductMedia: shareFile })
