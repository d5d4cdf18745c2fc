export interface Message {
  title: string
  /** Plain text, the link included. */
  text: string
  html?: string
  url: string
  e164?: string
}

/** Each resolves with whether the message was handed over; whether it was sent, no system tells. */
export interface Sharing {
  native_share(message: Message): Promise<boolean>
  email(message: Message): Promise<boolean>
  sms(message: Message): Promise<boolean>
  whatsapp(message: Message): Promise<boolean>
  messenger(message: Message): Promise<boolean>
  picture(localUrl: string): Promise<boolean>
}

export const sharing: Sharing
