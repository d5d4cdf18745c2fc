import { addressBook } from '../contacts/system/addressBook'
import { facility } from '../core/facility'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from '../notifications/unreadCount'
import { clearFiles } from './files'
import { secretStore } from './system/storage'

export interface Session {
  accessToken: string
  userId: string
}

const KEY = 'tolvane.session'

function parseSession(text: string | null): Session | null {
  try {
    const { accessToken, userId } = JSON.parse(text ?? '')
    return typeof accessToken === 'string' && typeof userId === 'string' ? { accessToken, userId } : null
  } catch {
    return null
  }
}

export const SessionStore = facility('SessionStore', {
  load: async () => parseSession(await secretStore.get(KEY)),
  save: (session: Session) => secretStore.set(KEY, JSON.stringify(session)),
  /** Nothing of one account may reach the next person. Files may stay, since only their owner's records name them. */
  async clear({ keepsFiles = false } = {}) {
    await Promise.all([
      secretStore.remove([KEY]),
      TolvaneKeyValueStoreModule.setNonnegativeInt(KeyUnreadMessageCount, 0),
      keepsFiles || clearFiles(),
      addressBook.forget(),
    ])
  },
})
