import { appendFileSync } from 'node:fs'
import type { Reporter, TestModule } from 'vitest/node'

/** Names what failed at first and passed when it was tried again: a race that waits to be found. */
export default class SecondTries implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]) {
    for (const module of modules) {
      for (const test of module.children.allTests('passed')) {
        if (!test.diagnostic()?.flaky) continue
        const [error] = test.result().errors ?? []
        const race = `Passed only at the second try: ${module.relativeModuleId} > ${test.fullName}\n${error?.stack}\n`
        console.warn(race)
        // The output of other tests follows and hides this line, so `.ci/run` prints it once more at its end.
        if (process.env.SECOND_TRIES) appendFileSync(process.env.SECOND_TRIES, `${race}\n`)
      }
    }
  }
}
