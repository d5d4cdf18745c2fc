export interface DelayedCall<Args extends unknown[]> {
  (...args: Args): void
  /** Runs what is waiting at once. */
  flush(): void
  cancel(): void
}

/** Runs `work` once no further request has come for `delayMs`, with the arguments of the last one. */
export function delayedCall<Args extends unknown[]>(
  delayMs: number,
  work: (...args: Args) => unknown,
): DelayedCall<Args> {
  let waiting: { args: Args; timer: ReturnType<typeof setTimeout> } | null = null
  function cancel() {
    clearTimeout(waiting?.timer)
    waiting = null
  }
  function flush() {
    const args = waiting?.args
    cancel()
    if (args) work(...args)
  }
  function request(...args: Args) {
    cancel()
    waiting = { args, timer: setTimeout(flush, delayMs) }
  }
  return Object.assign(request, { flush, cancel })
}
