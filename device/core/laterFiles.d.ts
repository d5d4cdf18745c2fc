/** Brings onto the device the files of the app that the start did without, so that none is missed offline. */
export function keepLaterFiles(): Promise<void>
