import { LocalDatabase } from '../../data/cache/LocalDatabase'

// The device's copy of the follows in which I have a part, for the moments before the back end has answered.

export interface FollowIds {
  following: readonly string[]
  followers: readonly string[]
}

const ALL = { recordType: 'follow', limit: Number.POSITIVE_INFINITY }
const FOLLOWER = 'left_tolvane_user_id'
const FOLLOWED = 'right_tolvane_user_id'

const rowOf = (follower: string, followed: string) => ({
  _recordType: 'follow',
  id: `${follower}_${followed}`,
  [FOLLOWER]: follower,
  [FOLLOWED]: followed,
})

async function othersWhere(mine: string, me: string, theirs: string) {
  const rows = await LocalDatabase.loadRecords({ ...ALL, filter: ['==', mine, me] })
  return rows.map((row) => String(row[theirs]))
}

export const storedFollows = {
  load: async (me: string): Promise<FollowIds> => ({
    following: await othersWhere(FOLLOWER, me, FOLLOWED),
    followers: await othersWhere(FOLLOWED, me, FOLLOWER),
  }),
  async replace(me: string, { following, followers }: FollowIds) {
    await LocalDatabase.deleteWithFilter(ALL)
    await LocalDatabase.saveRecords([
      ...following.map((id) => rowOf(me, id)),
      ...followers.map((id) => rowOf(id, me)),
    ])
  },
  add: (follower: string, followed: string) => LocalDatabase.saveRecord(rowOf(follower, followed)),
  remove: (follower: string, followed: string) =>
    LocalDatabase.deleteWithFilter({ ...ALL, filter: ['==', 'id', rowOf(follower, followed).id] }),
}
