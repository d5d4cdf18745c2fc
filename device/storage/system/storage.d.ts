export interface TextStore {
  get(key: string): Promise<string | null>
  set(key: string, text: string): Promise<void>
  remove(keys: readonly string[]): Promise<void>
}

export const plainStore: TextStore & { keys(): Promise<readonly string[]> }

/** The safest place that the platform has. */
export const secretStore: TextStore

/** The unread count, which is also the badge on the app's icon. */
export const badge: {
  get(): Promise<number | null>
  set(count: number): Promise<void>
}
