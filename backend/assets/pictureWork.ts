import { waitingLines } from '../waitingLines'

/** Each has a core and the memory of one picture; the reading of files needs threads too. */
const BENCHES = 2

const inLine = waitingLines()
const waitingAt = Array.from({ length: BENCHES }, () => 0)

/**
 * Everything that decodes or draws a picture waits its turn here. `whose` (a person, a network, a file) gets one turn at a
 * time, so whoever brings much work waits behind themselves, and others behind one piece of it.
 */
export const pictureWork = <Result>(whose: string, work: () => Promise<Result>): Promise<Result> =>
  inLine([`of ${whose}`], async () => {
    const bench = waitingAt.indexOf(Math.min(...waitingAt))
    waitingAt[bench] = (waitingAt[bench] ?? 0) + 1
    try {
      return await inLine([`bench ${bench}`], work)
    } finally {
      waitingAt[bench] = (waitingAt[bench] ?? 0) - 1
    }
  })
