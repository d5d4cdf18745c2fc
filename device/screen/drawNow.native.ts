import type * as Declared from './drawNow'

/** The phone scrolls on a thread of its own, which waits for nobody. */
export const drawNow: typeof Declared.drawNow = (change) => change()
