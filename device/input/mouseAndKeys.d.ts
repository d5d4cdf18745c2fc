/** Lets a mouse drag whatever scrolls sideways, and the arrow keys move along any row of tabs. Once for the run. */
export function supportMouseAndKeys(): void
