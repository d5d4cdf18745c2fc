/** Returns false where the system has no toast of its own. */
export function showSystemToast(text: string): boolean
