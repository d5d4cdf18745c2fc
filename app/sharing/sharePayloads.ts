import type { SharePayload } from '../../device/outside/share'
import { composeKey, type MessageKey, translate } from '../i18n/translate'
import type { ShareChannel } from './shareChannels'

interface Wording {
  title?: MessageKey
  content: MessageKey
  /** The text is HTML when it is shared by e-mail. */
  hasHtmlMail?: boolean
}

/** A channel without a text of its own, such as the clipboard, gets the bare link. */
const byChannel =
  (kind: 'me' | 'other_user' | 'my_item' | 'other_user_item') =>
  (channel: ShareChannel): Wording => ({
    title: composeKey(`share.${kind}.title.${channel}`),
    content: composeKey(`share.${kind}.content.${channel}`),
    hasHtmlMail: true,
  })

const invitationInto =
  (kind: 'group' | 'chat') =>
  (channel: ShareChannel): Wording => ({
    title: `deep_link.${kind}.title`,
    content: `deep_link.${kind}.default_message${channel === 'email' ? '.email' : ''}`,
  })

const WORDINGS = {
  me: byChannel('me'),
  other_user: byChannel('other_user'),
  my_item: byChannel('my_item'),
  other_user_item: byChannel('other_user_item'),
  group: invitationInto('group'),
  chat: invitationInto('chat'),
  mutual_aid: (): Wording => ({
    title: 'share.mutual_aid.title',
    content: 'share.mutual_aid.content',
    hasHtmlMail: true,
  }),
  app: (): Wording => ({ content: 'view.share.tolvane.static' }),
}

export type ShareKind = keyof typeof WORDINGS

/** What the texts of a share speak of. */
export type ShareSubject = { URL: string } & Partial<
  Record<'NAME' | 'PRODUCT_NAME' | 'SENDER_FULL_NAME', string | null>
>

const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

export function sharePayloadOf(kind: ShareKind, channel: ShareChannel, subject: ShareSubject): SharePayload {
  const { title, content, hasHtmlMail } = WORDINGS[kind](channel)
  const isHTMLContent = hasHtmlMail && channel === 'email'
  const written = (write: (text: string) => string) =>
    Object.fromEntries(Object.entries(subject).map(([name, text]) => [name, write(text ?? '')]))
  return {
    channel,
    url: subject.URL,
    title: translate(title, written(String)),
    // Names are typed by other people, and must not become markup in a mail that I send.
    content: translate(content, written(isHTMLContent ? escapeHtml : String)),
    ...(isHTMLContent && { channelOptions: { isHTMLContent } }),
  }
}
