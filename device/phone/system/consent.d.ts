export type PermissionState =
  'PERMISSION_GRANTED' | 'PERMISSION_NOT_KNOW' | 'PERMISSION_DENIED' | 'PERMISSION_NEVER_ASK_AGAIN'

/** The permissions for which the system asks the person. */
export type AskedKind = 'location' | 'camera' | 'microphone' | 'contact' | 'pushNotification'

export interface Consent {
  check(kind: AskedKind): Promise<PermissionState>
  ask(kind: AskedKind): Promise<PermissionState>
  /** False where no settings page can be opened. */
  openSettings(page: 'application' | 'location'): Promise<boolean>
}

export const consent: Consent
