import { html } from './html'

/** Line drawings on a square of 24. */
const OUTLINES = {
  mail: 'M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM3.5 8l8.5 5.5L20.5 8',
  lock: 'M6 11h12a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-6a2 2 0 0 1 2-2zM8 11V7a4 4 0 0 1 8 0v4M12 15v2',
  door: 'M10 4H6a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h4M10 12h11M17 8l4 4-4 4',
  clock: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM12 7v5l3 2',
  check: 'M5 12.5l4.5 4.5L19 7.5',
}

export type Emblem = keyof typeof OUTLINES

/** The round picture above the title of a short page. */
export const emblem = (name: Emblem) =>
  html`<svg class="emblem ${name}" viewBox="-12 -12 48 48" aria-hidden="true"><path d="${OUTLINES[name]}"/></svg>`
