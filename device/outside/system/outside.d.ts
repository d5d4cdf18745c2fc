export interface Visit {
  url: string
  /** Whether the person signs in. Any other visit on a phone also ends when the person comes back to the app. */
  isSignIn: boolean
  /** The addresses whose origins may answer. */
  trusted: string[]
  /** Whether the visit ends at this address. */
  endsAt(address: string): boolean
  /** The person looks at the app while the page is still open in a tab of its own. */
  onGlance?(): void
}

/**
 * The ways into the app and out of it. What a browser allows only shortly after a tap fails with a
 * "NotAllowedError" at other times.
 */
export interface Outside {
  launchLink(): Promise<string | null>
  watchLinks(onLink: (address: string) => void): void
  /** Forgets the launch link, so that a reload does not open it again. */
  forgetLink(): void
  /** The form in which this platform opens the address of another app; null when it cannot. */
  openableForm(address: string, webForm: string): Promise<string | null>
  open(address: string): Promise<void>
  /** Shows a web page from which no answer is expected. */
  showPage(url: string): Promise<void>
  /** Resolves with the address that ended the visit, or with null when the person came back without one. */
  visit(visit: Visit): Promise<string | null>
  /** Whether the app is in a store, where it can be rated. */
  isInStore(): boolean
  openStore(purpose: 'update' | 'review'): Promise<void>
  copy(text: string): Promise<void>
  /** The share targets that depend on the device. */
  shareTargets(): Promise<Record<ShareTarget, boolean>>
  /** Resolves with the code of the next SMS, or with null where that cannot be read. */
  readSmsCode(): Promise<string | null>
}

export type ShareTarget =
  'facebook' | 'whatsapp' | 'messenger' | 'twitter' | 'instagram' | 'email' | 'sms' | 'nativeShare'

export const outside: Outside
