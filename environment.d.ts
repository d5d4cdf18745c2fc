/** True in development builds; set by the bundler. */
declare const __DEV__: boolean

declare module '*.woff2' {
  /** Fonts are imported for the browser only, where a file is its address. */
  const url: string
  export default url
}
