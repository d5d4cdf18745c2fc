import type { TypedId } from '../../../contract/values'

export interface Membership {
  ownerTypedId: TypedId<'tolvane_user'>
  buyerTypedId: TypedId<'tolvane_user'>
  teamTypedIds: readonly TypedId<'tolvane_user'>[]
  invitedTypedIds: readonly TypedId<'tolvane_user'>[]
  /** Member → inviter. */
  invitedBy: Readonly<Record<string, TypedId<'tolvane_user'>>>
}

export interface Member {
  typedId: TypedId<'tolvane_user'>
  /** Invited people have none. */
  tag?: 'seller' | 'buyer' | 'team'
  isRemovable?: boolean
}

/** Follows the inviters. A chain that breaks off, or runs in a circle, belongs to the seller. */
function isOnBuyersSide(typedId: TypedId<'tolvane_user'>, { buyerTypedId, invitedBy }: Membership): boolean {
  const passed = new Set<TypedId<'tolvane_user'>>()
  for (let id: TypedId<'tolvane_user'> | undefined = typedId; id && !passed.has(id); id = invitedBy[id]) {
    if (id === buyerTypedId) return true
    passed.add(id)
  }
  return false
}

/** Everybody in an item chat, once, on the side that brought them in. */
export function memberSections(
  chat: Membership,
  myTypedId: TypedId<'tolvane_user'> | null,
): Record<'seller' | 'buyer', Member[]> {
  const { ownerTypedId, buyerTypedId, teamTypedIds, invitedTypedIds, invitedBy } = chat
  const sides = [ownerTypedId, buyerTypedId]
  const team = [...new Set(teamTypedIds)].filter((id) => !sides.includes(id))
  const invited = [...new Set(invitedTypedIds)]
    .filter((id) => !sides.includes(id) && !team.includes(id))
    .map((typedId) => ({
      typedId,
      isRemovable: [...sides, invitedBy[typedId]].some((id) => id === myTypedId),
    }))
  return {
    seller: [
      { typedId: ownerTypedId, tag: 'seller' },
      ...team.map((typedId) => ({ typedId, tag: 'team' as const })),
      ...invited.filter(({ typedId }) => !isOnBuyersSide(typedId, chat)),
    ],
    buyer: [
      { typedId: buyerTypedId, tag: 'buyer' },
      ...invited.filter(({ typedId }) => isOnBuyersSide(typedId, chat)),
    ],
  }
}
