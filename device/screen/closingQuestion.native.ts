import type * as Declared from './closingQuestion'

/** A phone ends an app without asking it. */
export const askBeforeClosing: typeof Declared.askBeforeClosing = () => () => {}
