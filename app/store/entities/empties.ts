// Selectors that find nothing answer these, so that two such reads give the identical object.
export const EMPTY_ARRAY: readonly never[] = Object.freeze([])
export const EMPTY_OBJECT: Readonly<Record<string, never>> = Object.freeze({})
