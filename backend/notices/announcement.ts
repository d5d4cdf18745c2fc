import type { Services } from '../context'
import { sql } from '../database/sql'
import { sendPush } from './push'

const PEOPLE_AT_ONCE = 200

/** A push to everybody who has not switched announcements off. Returns to how many devices it goes. */
export async function announce({ database, transaction, backgroundDone }: Services, text: string) {
  const devices = new Set<string>()
  for (let after: string | undefined = ''; after !== undefined; ) {
    const people: { id: string }[] = await database.query(
      sql`select id from person where id > ${after} order by id limit ${PEOPLE_AT_ONCE}`,
    )
    const tokens = await transaction((context) =>
      sendPush(context, {
        to: people.map(({ id }) => id),
        unless: 'general_tolvane_announcements',
        data: { tolvane_notification_type: 'announcement', tolvane_message_ios: text },
      }),
    )
    for (const token of tokens) devices.add(token)
    await backgroundDone()
    after = people.at(-1)?.id
  }
  return devices.size
}
