/** Loads the files of the app that its start did not need, so that none is missing offline. */
export function keepLaterFiles(): Promise<void>
