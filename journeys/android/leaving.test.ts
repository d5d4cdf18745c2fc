import { test } from 'vitest'
import { begunChat } from '../../testing/chats'
import { openAndroid } from './androidPhone'

test('a logout leaves nothing of the person and their chats on the phone', async () => {
  const { seller } = await begunChat()
  const phone = await openAndroid({ as: seller })
  const { stored, secrets, database } = phone.setup
  const kept = () => {
    const chats = database.query(`select content from stored_rows where table_name = 'topic'`, [])
    return [...stored, ...secrets, chats].map((part) => JSON.stringify(part).includes(seller.id))
  }
  await phone.press('Chats')
  await phone.see(/Hello$/)
  await phone.until(() => kept().at(-1), 'the chat in the database')

  await phone.openRoute('AccountSettingsPage', {})
  await phone.press('Logout')
  await phone.press(/. Logout/)
  await phone.until(() => !kept().includes(true), 'the phone to forget')
})
