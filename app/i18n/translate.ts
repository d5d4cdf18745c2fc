import type { MessageKey } from './catalogue'
import { enMessages } from './generated/messages'
import type { MessageArgs, Piece } from './messageRuntime'

export type { MessageArgs, MessageKey }

/** Names a text for whoever shows it: by its key, or ready made. */
export interface MessageRef {
  mfKey?: MessageKey
  mfArgs?: MessageArgs
  /** A ready text; unless empty it wins over the key. */
  preformatted?: string | null
  /** Stands in for a composed key that the catalogue lacks. */
  fallback?: string | null
}

const messageOf = (mfKey: string | undefined) =>
  mfKey !== undefined && Object.hasOwn(enMessages, mfKey) ? enMessages[mfKey] : undefined

/** The text of a key; `fallback` or the empty text when the catalogue lacks the key. */
export function translate(mfKey?: MessageKey, mfArgs: MessageArgs = {}, fallback?: string | null): string {
  const message = messageOf(mfKey) ?? fallback ?? ''
  return typeof message === 'string' ? message : message(mfArgs).join('')
}

export const textOf = ({ mfKey, mfArgs, preformatted, fallback }: MessageRef): string =>
  preformatted || translate(mfKey, mfArgs, fallback)

/** The same as `textOf`, with the catalogue's links still told apart from the text around them. */
export function piecesOf(reference: MessageRef): Piece[] {
  const message = reference.preformatted || messageOf(reference.mfKey)
  return typeof message === 'function' ? message(reference.mfArgs ?? {}) : [textOf(reference)]
}

/**
 * A key that holds a value of the data, written as a template such as `category.${key}`. It compiles only
 * when some key of the catalogue fits the template; a value without a key of its own reads as the empty text.
 */
export function composeKey<Template extends string>(
  key: [Extract<MessageKey, Template>] extends [never] ? never : Template,
): MessageKey {
  return key as string as MessageKey
}

/** "Bikes, Books and Toys" */
export function list(items: readonly string[] = []): string {
  if (items.length < 2) return items[0] ?? ''
  const leading = items.slice(0, -1).join(translate('lang.normal_item_separator'))
  return leading + translate('lang.last_item_seperator') + items.at(-1)
}
