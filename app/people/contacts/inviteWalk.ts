/** Contacts are offered for inviting one at a time; this is how far that has come. */
export interface InviteWalk {
  randomizedE164s: string[]
  invitedE164Map: Record<string, true>
  skippedE164Map: Record<string, true>
  /** The place of the contact on offer, or -1. */
  currentlyInvitingIndex: number
  canRewind: boolean
}

export type InviteFlags = Pick<InviteWalk, 'invitedE164Map' | 'skippedE164Map'>

export type InviteType = 'widget' | 'list'

const isOpen = (walk: InviteWalk, e164: string) => !walk.invitedE164Map[e164] && !walk.skippedE164Map[e164]

const nextOpenIndex = (walk: InviteWalk, from: number) =>
  walk.randomizedE164s.findIndex((e164, index) => index > from && isOpen(walk, e164))

function lastSkippedIndex({ randomizedE164s, skippedE164Map, invitedE164Map }: InviteWalk, before: number) {
  return randomizedE164s
    .slice(0, Math.max(0, before))
    .map((e164) => Boolean(skippedE164Map[e164] && !invitedE164Map[e164]))
    .lastIndexOf(true)
}

const standingAt = <Walk extends InviteWalk>(walk: Walk, index: number): Walk => ({
  ...walk,
  currentlyInvitingIndex: index,
  canRewind: lastSkippedIndex(walk, index) >= 0,
})

/** Goes on after the present place, and no further than the end. */
export const resume = <Walk extends InviteWalk>(walk: Walk): Walk =>
  standingAt(walk, nextOpenIndex(walk, walk.currentlyInvitingIndex))

/** After the last contact the walk starts over, and those who were skipped are offered again. */
function moveOn<Walk extends InviteWalk>(walk: Walk): Walk {
  const moved = resume(walk)
  return moved.currentlyInvitingIndex >= 0 ? moved : resume({ ...moved, skippedE164Map: {} })
}

function unskipped<Walk extends InviteWalk>(walk: Walk, e164: string): Walk {
  const { [e164]: _, ...skippedE164Map } = walk.skippedE164Map
  return { ...walk, skippedE164Map }
}

export function offeredE164(walk: InviteWalk): string | undefined {
  const e164 = walk.randomizedE164s[walk.currentlyInvitingIndex]
  return e164 && isOpen(walk, e164) ? e164 : undefined
}

export function invite<Walk extends InviteWalk>(walk: Walk, e164: string, inviteType: InviteType): Walk {
  const marked = { ...unskipped(walk, e164), invitedE164Map: { ...walk.invitedE164Map, [e164]: true } }
  const movesOn = inviteType === 'widget' || e164 === walk.randomizedE164s[walk.currentlyInvitingIndex]
  return movesOn ? moveOn(marked) : standingAt(marked, walk.currentlyInvitingIndex)
}

export function skip<Walk extends InviteWalk>(walk: Walk): Walk {
  const e164 = walk.randomizedE164s[walk.currentlyInvitingIndex]
  return e164 ? moveOn({ ...walk, skippedE164Map: { ...walk.skippedE164Map, [e164]: true } }) : walk
}

export function stepBack<Walk extends InviteWalk>(walk: Walk): Walk {
  const index = lastSkippedIndex(walk, walk.currentlyInvitingIndex)
  const e164 = walk.randomizedE164s[index]
  return e164 ? standingAt(unskipped(walk, e164), index) : walk
}

export function shuffled(e164s: readonly string[]): string[] {
  const order: string[] = []
  for (const e164 of e164s) {
    const place = Math.floor(Math.random() * (order.length + 1))
    order.push(order[place] ?? e164)
    order[place] = e164
  }
  return order
}
