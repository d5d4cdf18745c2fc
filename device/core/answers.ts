/** The members of an answer from outside; none when it is no object. */
export const membersOf = (answer: unknown): Record<string, unknown> =>
  typeof answer === 'object' ? { ...answer } : {}

export const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
