import { deviceState } from '../core/facility'

/** An interaction that nobody ends must not hold the waiting work back for ever. */
const LONGEST_INTERACTION_MS = 2000

const state = deviceState(() => ({
  open: new Set<unknown>(),
  waiting: new Set<() => void>(),
  deadlineMs: Number.POSITIVE_INFINITY,
  isScheduled: false,
}))

function schedule(current: ReturnType<typeof state>) {
  if (current.isScheduled || current.open.size > 0 || current.waiting.size === 0) return
  current.isScheduled = true
  setTimeout(() => {
    const start = Date.now()
    for (const task of current.waiting) {
      if (current.open.size > 0) break
      current.waiting.delete(task)
      task()
      if (Date.now() - start >= current.deadlineMs) break
    }
    current.isScheduled = false
    schedule(current)
  })
}

/** Runs the work once no animation or gesture is under way. The promise of cancelled work stays open. */
export function runAfterInteractions<Result = void>(
  work?: () => Result | PromiseLike<Result>,
): Promise<Result | undefined> & { cancel(): void } {
  const current = state()
  let cancel = () => {}
  const result = new Promise<Result | undefined>((resolve, reject) => {
    const task = () => {
      try {
        resolve(work?.())
      } catch (error) {
        reject(error)
      }
    }
    current.waiting.add(task)
    cancel = () => void current.waiting.delete(task)
  })
  schedule(current)
  return Object.assign(result, { cancel })
}

/** Holds waiting work back until the answered function is called. */
export function beginInteraction(): () => void {
  const current = state()
  const end = () => {
    clearTimeout(timer)
    current.open.delete(end)
    schedule(current)
  }
  const timer = setTimeout(end, LONGEST_INTERACTION_MS)
  current.open.add(end)
  return end
}

/** The longest stretch for which waiting work may keep other events out. */
export function setDeadline(milliseconds: number) {
  state().deadlineMs = milliseconds
}

/** A page in the background draws no frames. */
const LONGEST_FRAME_MS = 100

/** Resolves once what has been rendered so far is on the screen. */
export const afterNextFrame = () =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, LONGEST_FRAME_MS)
    globalThis.requestAnimationFrame?.(() => setTimeout(resolve))
  })
