import type { RecordOf } from '../../../contract/records'
import type { ErrorBody } from '../../../contract/wire/errors'
import * as server from '../../data/functions/payPalFunctions'
import type { AsyncThunk } from '../../store/action'
import { applyPrivUserFromReply } from '../outgoing'

type LinkReply = { privUser?: RecordOf<'priv_user'> } & Partial<ErrorBody>

/** False when the back end told nothing about the account. */
export type LinkResult = ({ connected: boolean } & Partial<ErrorBody>) | false

const applyLink =
  (request: AsyncThunk<LinkReply>): AsyncThunk<LinkResult> =>
  async (dispatch) => {
    const { privUser, error } = await dispatch(request)
    if (!privUser) return false
    dispatch(applyPrivUserFromReply({ priv_user: privUser }))
    return { connected: Boolean(privUser.paypal_merchant_id), error }
  }

/** The seller's PayPal account, and what the back end knows of a buyer's order. */
export const paypalAction = {
  /** Returns the address of the page that links the account. */
  connect: (): AsyncThunk<string> => server.paypalConnect(),
  verify: (merchantId?: string) => applyLink(server.paypalVerify(merchantId)),
  verifyByTrackingId: () => applyLink(server.paypalVerifyByTrackingId()),
  disconnect: () => applyLink(server.paypalDisconnect()),
  verifyOrderByUrl:
    (paypalOrderUrl: string): AsyncThunk<boolean> =>
    async (dispatch) =>
      (await dispatch(server.verifyPaypalOrderByUrl(paypalOrderUrl))).approved,
}
