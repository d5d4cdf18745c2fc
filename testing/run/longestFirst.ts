import { BaseSequencer, type TestSpecification } from 'vitest/node'

/**
 * Vitest begins with the largest files. Those named here are small but take long: at the end all would wait for them.
 */
export const longestFirst = (isLong: RegExp) =>
  class extends BaseSequencer {
    override async sort(files: TestSpecification[]) {
      const sorted = await super.sort(files)
      // Workers are kept from one file to the next of the same project.
      return [...new Set(sorted.map(({ project }) => project))].flatMap((project) => {
        const own = sorted.filter((file) => file.project === project)
        const isFirst = ({ moduleId }: TestSpecification) => isLong.test(moduleId)
        return [...own.filter(isFirst), ...own.filter((file) => !isFirst(file))]
      })
    }
  }
