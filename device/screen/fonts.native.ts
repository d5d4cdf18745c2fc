export const fontFamily = 'Arimo'

/** Nothing to load: the expo-font entry of the app's configuration builds both faces into the app. */
export function loadFonts(): void {}
