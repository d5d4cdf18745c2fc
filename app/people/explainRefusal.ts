import type { RecordOf } from '../../contract/records'
import { composeKey } from '../i18n/translate'
import type { Thunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { fullNameOf } from './names'

/** Tells why a person cannot be written to; `reason` is the back end's. */
export const explainRefusal = (reason: string, them: RecordOf<'tolvane_user'> | null): Thunk => {
  const args = { NAME: fullNameOf(them) }
  if (reason === 'sender_blocked_recipient')
    return alertAction.ok({
      mfKeyTitle: 'page.product_details.alert.title.user_blocked',
      mfKeyContent: 'page.product_details.alert.content.user_blocked',
      mfArgsContent: args,
    })
  return RULES.includes(reason)
    ? alertAction.ok({ mfKeyTitle: composeKey(`page.profile.alert.title.${reason}`), mfArgsTitle: args })
    : alertAction.ok({
        mfKeyTitle: 'page.profile.alert.title.user_removed',
        mfKeyContent: 'page.profile.alert.content.user_removed',
        mfArgsContent: args,
      })
}

const RULES = [
  'nobody_can_dm_recipient',
  'recipient_does_not_follow_sender',
  'sender_is_blocked_by_recipient',
]
