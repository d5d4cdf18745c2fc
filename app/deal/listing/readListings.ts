import type { RecordOf } from '../../../contract/records'

type Listing = Pick<RecordOf<'product'>, 'id' | 'edited_at'>

/** The edit of each listing that has been on the screen since the app was started. */
const readEdits = new Map<string, number | undefined>()

export const noteReading = ({ id, edited_at }: Listing) => readEdits.set(id, edited_at?.getTime())

/** Whoever read a listing before its latest edit may be drawn into the chat by a message or an offer, and pay there. */
export const isToBeRead = ({ id, edited_at }: Listing) =>
  !!edited_at && readEdits.get(id) !== edited_at.getTime()
