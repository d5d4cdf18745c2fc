/** Starts work on whose outcome nothing depends, such as the write of a cache. Its failure goes no further. */
export function inBackground(work: () => unknown): void {
  new Promise((resolve) => resolve(work())).catch(() => {})
}
