export interface TextStore {
  get(key: string): Promise<string | null>
  set(key: string, text: string): Promise<void>
  remove(keys: readonly string[]): Promise<void>
}

export const plainStore: TextStore & { keys(): Promise<readonly string[]> }

/** The safest place that the platform has. */
export const secretStore: TextStore

/** A text that is kept at once, for an app that ends the next moment. A browser's page outlives its errors. */
export const lastWords: {
  write(text: string): void
  read(): Promise<string | null>
  forget(): void
}

/** The unread count, which is also the badge on the app's icon. */
export const badge: {
  get(): Promise<number | null>
  set(count: number): Promise<void>
}
