import type * as Declared from './laterFiles'

/** They were installed with the app. */
export const keepLaterFiles: typeof Declared.keepLaterFiles = async () => {}
