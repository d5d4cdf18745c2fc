/** True in development builds; set by the bundler. */
declare const __DEV__: boolean

declare module '*.woff2' {
  /** Fonts are imported for the browser only, where a file is its address. */
  const url: string
  export default url
}

declare module '*.mp4' {
  /** Its address in the browser, its number among the assets on a phone. */
  const clip: string | number
  export default clip
}
