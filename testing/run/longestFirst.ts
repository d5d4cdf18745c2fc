import { BaseSequencer, type TestSpecification } from 'vitest/node'

/**
 * Runs the files that `isLong` matches first. Vitest by itself begins with the largest files, so a small one that takes
 * long would come last, and everything would wait for it.
 */
export const longestFirst = (isLong: RegExp) =>
  class extends BaseSequencer {
    override async sort(files: TestSpecification[]) {
      const sorted = await super.sort(files)
      // The files of a project stay together, since a worker is only kept for files of the same project.
      return [...new Set(sorted.map(({ project }) => project))].flatMap((project) => {
        const own = sorted.filter((file) => file.project === project)
        const isFirst = ({ moduleId }: TestSpecification) => isLong.test(moduleId)
        return [...own.filter(isFirst), ...own.filter((file) => !isFirst(file))]
      })
    }
  }
