/** A mouse that moves less than this means to click. */
const SLOP = 6
/** A pager turns when it was dragged by this share of its width. */
const TURNING_SHARE = 0.15
/** A strip that is let go glides on as far as it would have moved in this time. */
const GLIDE_MS = 200
/** A mouse that has not moved for this long was at rest when it let go. */
const REST_MS = 80
/** Longer than any smooth scroll. */
const SETTLING_MS = 700

/** Pagers whose snapping is off, each with the timer that will bring it back. */
const unsnapped = new WeakMap<HTMLElement, ReturnType<typeof setTimeout> | undefined>()

/** What a finger on this element would scroll sideways. */
function stripAround(element: Element | null): HTMLElement | null {
  if (!element || element.matches('input, textarea')) return null
  const { overflowX, touchAction } = getComputedStyle(element)
  if (touchAction === 'none') return null
  const scrolls = /auto|scroll/.test(overflowX) && element.scrollWidth > element.clientWidth
  return scrolls && element instanceof HTMLElement ? element : stripAround(element.parentElement)
}

/**
 * Takes hold of a strip. Both operations are told how far the content has been pulled. They call `scroll`,
 * since a scroll view replaces the `scrollTo` of its element with its own.
 */
function grip(strip: HTMLElement) {
  const start = strip.scrollLeft
  const isPager = unsnapped.has(strip) || getComputedStyle(strip).scrollSnapType !== 'none'
  if (isPager) {
    clearTimeout(unsnapped.get(strip))
    unsnapped.set(strip, undefined)
    strip.style.scrollSnapType = 'none'
  }
  const snapAgain = () => strip.style.removeProperty('scroll-snap-type')
  return {
    move: (pulled: number) => strip.scroll({ left: start + pulled, behavior: 'instant' }),
    release(pulled: number, speed: number) {
      if (!isPager) return strip.scrollBy({ left: speed * GLIDE_MS, behavior: 'smooth' })
      const width = strip.clientWidth
      const turned = Math.sign(pulled) * Math.ceil(Math.abs(pulled) / width - TURNING_SHARE)
      strip.scroll({ left: (Math.round(start / width) + turned) * width, behavior: 'smooth' })
      unsnapped.set(strip, setTimeout(snapAgain, SETTLING_MS))
    },
  }
}

/** Follows a press of the mouse, and moves the strip or pager below it as a finger would. */
export function dragSideways(down: PointerEvent): void {
  if (down.pointerType !== 'mouse' || down.button !== 0 || !(down.target instanceof Element)) return
  const { target } = down
  const strip = stripAround(target)
  // A press on the strip itself is one on its scroll bar.
  if (!strip || strip === target) return

  const press = new AbortController()
  const whilePressed = { capture: true, signal: press.signal }
  let held: ReturnType<typeof grip> | undefined
  let last = down
  let speed = 0

  const onMove = (move: PointerEvent) => {
    const pulled = down.clientX - move.clientX
    if (!held) {
      const upOrDown = Math.abs(down.clientY - move.clientY)
      if (Math.max(Math.abs(pulled), upOrDown) < SLOP) return
      // Meanwhile the strip may have been locked, for an item that is being dragged inside it.
      if (upOrDown > Math.abs(pulled) || stripAround(target) !== strip) return press.abort()
      held = grip(strip)
      // The click that ends the drag then goes to the strip, not to the control on which it began.
      strip.setPointerCapture(down.pointerId)
    }
    getSelection()?.removeAllRanges()
    held.move(pulled)
    speed = (last.clientX - move.clientX) / Math.max(move.timeStamp - last.timeStamp, 8)
    last = move
  }
  const onEnd = ({ timeStamp }: PointerEvent) => {
    press.abort()
    held?.release(down.clientX - last.clientX, timeStamp - last.timeStamp < REST_MS ? speed : 0)
  }
  addEventListener('pointermove', onMove, whilePressed)
  addEventListener('pointerup', onEnd, whilePressed)
  addEventListener('pointercancel', onEnd, whilePressed)
  addEventListener('dragstart', (event) => event.preventDefault(), whilePressed)
}
