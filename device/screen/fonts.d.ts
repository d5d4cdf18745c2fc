/** The app's font, Arimo, for a text style. `fontWeight: 'bold'` selects its bold face. */
export declare const fontFamily: string

/** Starts loading the font. Nothing waits for it: texts show in a system font meanwhile. */
export declare function loadFonts(): void
