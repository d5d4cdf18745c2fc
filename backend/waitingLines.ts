/** The answered function runs `work` when all earlier work in each of the named lines has ended. */
export function waitingLines() {
  const lastOf = new Map<string, Promise<unknown>>()
  return <Result>(lines: readonly string[], work: () => Promise<Result>): Promise<Result> => {
    const result = Promise.all(lines.map((line) => lastOf.get(line))).then(work)
    const leave = () => {
      for (const line of lines) if (lastOf.get(line) === ended) lastOf.delete(line)
    }
    const ended: Promise<unknown> = result.then(leave, leave)
    for (const line of lines) lastOf.set(line, ended)
    return result
  }
}
