/** The origin that the web app was served from; empty on the phone, which is served by nobody. */
export const servedOrigin = (): string => (process.env.EXPO_OS === 'web' && globalThis.location?.origin) || ''
