import { push } from '../../navigation/navigationAction'
import type { RouteParams } from '../../navigation/routes'
import type { AsyncThunk } from '../../store/action'
import { forgetText, keptTexts, textKey } from '../../store/storage/keptTexts'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

const KEPT_AS = textKey('payPalOffer')

/** Keeps an offer while it is being paid, since the system may end the app behind PayPal's page. `chat` resumes it. */
export const keepingOffer =
  (chat: RouteParams['ITEM_CHAT_PAGE'], offering: AsyncThunk<boolean>): AsyncThunk<boolean> =>
  async (dispatch) => {
    await keptTexts.keep(KEPT_AS, JSON.stringify(chat))
    return dispatch(offering).finally(() => dispatch(forgetText(KEPT_AS)))
  }

/** Opens the chat again in which something was being paid when the app ended. Returns whether there was one. */
export const returnToKeptOffer = (): AsyncThunk<boolean> => async (dispatch) => {
  const kept = await keptTexts.get(KEPT_AS)
  if (!kept) return false
  dispatch(forgetText(KEPT_AS))
  dispatch(push(PAGE_NAMES.ITEM_CHAT_PAGE, { ...JSON.parse(kept), isReturning: true }))
  return true
}
