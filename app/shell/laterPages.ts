// The app opens with the home feed alone; all other pages follow in one script, fetched behind the splash.
// One script for each page would not help: the bundler moves what two of them share back into the start.
import type { PAGE_MAP } from './pageMap'

let pages: typeof PAGE_MAP | undefined

export const loadedPages = () => pages

/** Fails without a network, and may then be called again. */
export async function loadPages(): Promise<void> {
  pages ??= (await import('./pageMap')).PAGE_MAP
}
