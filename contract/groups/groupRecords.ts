import type { Asset, GeoPoint, Reference } from '../values'

export const ROLE_ADMIN = 'admin'
export const ROLE_MEMBER = 'member'
export const ROLES = [ROLE_ADMIN, ROLE_MEMBER] as const

export const GROUP_KINDS = ['normal', 'school', 'university'] as const

/** Outsiders get only name, picture and member count of a private group. */
export interface Group {
  name: string
  description?: string
  location?: string
  geo?: GeoPoint
  image?: Asset
  is_default_image?: boolean
  is_public?: boolean
  invite_only?: boolean
  group_type?: (typeof GROUP_KINDS)[number]
  member_count: number
  last_active_at?: Date
  last_updated_by?: Reference<'tolvane_user'>
  branch_path?: string
  /** The join token; only in the reply of the look-up by web name. */
  token?: string
  disabled?: boolean
}

export interface GroupRecords {
  group: Group
  group_tolvane_user: {
    group: Reference<'group'>
    tolvane_user: Reference<'tolvane_user'>
    role: (typeof ROLES)[number]
    mute_until?: Date | null
  }
  group_blocked_tolvane_user: { group: Reference<'group'>; tolvane_user: Reference<'tolvane_user'> }
}

/**
 * Whether a private group may help somebody to sell, and so read their chats. Anybody can put people into a group, also
 * into one that looks like their own. The server has founded the examples.
 */
export const mayBeTeamOf = ({ createdBy }: { createdBy?: string }, personId: string) =>
  createdBy === personId || createdBy === 'server'
