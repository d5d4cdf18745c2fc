import type { TypedId } from '../../contract/values'
import { membersOf, textOf } from '../core/answers'
import { facility, recordCall } from '../core/facility'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { crashClient } from './crash'
import { redact } from './redact'

export { BranchModule } from '../outside/links'
export { FacebookModule } from '../outside/signIn'

export const NativeEventTrackingModule = facility('NativeEventTrackingModule', {
  targetIntercom: 1,
  targetBranchIO: 2,
  targetFacebook: 4,
  targetFirebase: 8,
  targetSkygear: 16,
  targetAll: 31,
  targetDefault: 31,
  /** Always answers an empty list: no native part of the app makes events. */
  popAllPendingEvents: async (): Promise<
    { eventName: string; attributes: Record<string, unknown>; target: number }[]
  > => [],
})

export const SkygearModule = facility('SkygearModule', {
  tagEvent(name: string, attributes: object = {}) {
    settings()
      .call('track', { method: 'POST', body: { name, attributes: redact(attributes) } })
      .catch(ignore)
  },
  updateSkygearUser: (userTypedId: TypedId<'tolvane_user'> | null, userId: string | null) =>
    crashClient.setContext({ user_typed_id: userTypedId, account_id: userId }),
})

const intercom = (operation: string, data?: unknown) => recordCall('IntercomModule', operation, data)

/** Recorded only: support is a direct chat in the app. */
export const IntercomModule = facility('IntercomModule', {
  registerUser: async (userId: string, fields?: object) => intercom('registerUser', { userId, fields }),
  updateUser: (fields: object) => intercom('updateUser', fields),
  updateUserWithCustomAttributes: (attributes: object) =>
    intercom('updateUserWithCustomAttributes', attributes),
  trackEvent: (name: string, attributes?: object) => intercom('trackEvent', { name, attributes }),
  trackScreen: (name: string) => intercom('trackScreen', { name }),
  logout: () => intercom('logout'),
  getIntercomId: async (): Promise<string | null> => null,
})

export const SupportChatUserLookup = facility('SupportChatUserLookup', {
  /** "" when the support service does not know the person. */
  async getUserIntercomId(userId: string) {
    const address = new URL(`/users?user_id=${encodeURIComponent(userId)}`, settings().endPoint)
    return textOf(membersOf(await (await fetch(address.href)).json()).id)
  },
})

export const FirebaseAnalytics = facility('FirebaseAnalytics', {
  tagEvent: (name: string, attributes?: object) =>
    recordCall('FirebaseAnalytics', 'tagEvent', { name, attributes }),
})
