import { resendVerificationEmail } from '../../data/functions/accountFunctions'
import type { Thunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import { shouldBlockedForNotEmailVerified } from '../me/privUser'

/** Returns whether the caller must stop. If so, the person is being asked to verify their address. */
export const blockUserIfNotEmailVerified = (): Thunk<boolean> => (dispatch, getState) => {
  if (!shouldBlockedForNotEmailVerified(getState())) return false
  const resend = async () => {
    await dispatch(resendVerificationEmail())
    dispatch(toastAction.show({ mfKey: 'page.product_details.toast.verification_email_resent' }))
  }
  dispatch(
    alertAction.two({
      mfKeyTitle: 'page.product_details.alert.title.verify_email',
      positive: { mfKey: 'verb.resend', callback: resend },
      negative: { mfKey: 'verb.close' },
    }),
  )
  return true
}
