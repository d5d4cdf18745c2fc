import type * as Declared from './laterFiles'

/** On a phone all files were installed with the app. */
export const keepLaterFiles: typeof Declared.keepLaterFiles = async () => {}
