import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Vitest begins with the files that are long to read. These are short to read, and at the end all would wait for them. */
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
