export type PermissionState =
  'PERMISSION_GRANTED' | 'PERMISSION_NOT_KNOW' | 'PERMISSION_DENIED' | 'PERMISSION_NEVER_ASK_AGAIN'

/** The kinds that the system has a say in. */
export type AskedKind = 'location' | 'camera' | 'microphone' | 'contact' | 'pushNotification'

export interface Consent {
  check(kind: AskedKind): Promise<PermissionState>
  ask(kind: AskedKind): Promise<PermissionState>
  /** False where no settings page can be opened. */
  openSettings(page: 'application' | 'location'): Promise<boolean>
}

export const consent: Consent
