/** Runs the works it is given one after another, whether the earlier ones fail or not. */
export function queue() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const result = last.then(work)
    last = result.catch(ignore)
    return result
  }
}

/** Starts the work it is given, unless an earlier one still runs: the caller then shares that one's outcome. */
export function joining() {
  let running: Promise<void> | undefined
  return (work: () => Promise<void>): Promise<void> => {
    running ??= work().finally(() => {
      running = undefined
    })
    return running
  }
}

/** Only the first call gets through. */
export function once<Args extends unknown[]>(callback: (...args: Args) => void) {
  let called = false
  return (...args: Args) => {
    if (called) return
    called = true
    callback(...args)
  }
}

/** For failures that nobody could do anything about. */
export function ignore(): undefined {}
