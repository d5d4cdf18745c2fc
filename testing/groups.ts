import sharp from 'sharp'
import type { ArgumentsOf } from '../contract/functions'
import type { RecordOf } from '../contract/records'
import { AT_SEA, backendOrigin, type Person } from './people'

const picture = () =>
  sharp({ create: { width: 64, height: 64, channels: 3, background: '#8cc79a' } })
    .jpeg()
    .toBuffer()

/** A private group, founded as the app does it, into which the founder has invited the others, who follow them. */
export async function foundedGroup(
  [founder, ...others]: [Person, ...Person[]],
  changes: Partial<ArgumentsOf<'tolvane:create_group'>[0]> = {},
) {
  const { created_group } = await founder.call('tolvane:create_group', {
    name: 'Allotment friends',
    description: 'Seeds and spades',
    is_public: false,
    asset_id: (await founder.upload(await picture())).name,
    is_default_image: false,
    geolocation: AT_SEA,
    location_name: 'Marsh Lane',
    ...changes,
  })
  for (const other of others) await other.call('tolvane:followTolvaneUser', founder.id)
  const { group } = await founder.call('tolvane:invite_tolvane_friends_to_group', {
    group_typeless_id: created_group._id,
    tolvane_user_typeless_ids: others.map(({ id }) => id),
  })
  return group
}

export const invitationTo = (group: RecordOf<'group'>) => `${backendOrigin()}${group.branch_path}`
