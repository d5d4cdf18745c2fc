import { push } from '../../navigation/navigationAction'
import type { RouteParams } from '../../navigation/routes'
import type { AsyncThunk } from '../../store/action'
import { forgetText, keptTexts, textKey } from '../../store/storage/keptTexts'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

const KEPT_AS = textKey('payPalVisit')

/**
 * Keeps the chat of a step that leads through PayPal's page, since the system may end the app behind that. The next
 * start opens the chat.
 */
export const keepingVisit =
  (chat: RouteParams['ITEM_CHAT_PAGE'], step: AsyncThunk<unknown>): AsyncThunk<unknown> =>
  async (dispatch) => {
    await keptTexts.keep(KEPT_AS, JSON.stringify(chat))
    return dispatch(step).finally(() => dispatch(forgetText(KEPT_AS)))
  }

/** Opens the chat again from which PayPal's page was open when the app ended. Returns whether there was one. */
export const returnToKeptVisit = (): AsyncThunk<boolean> => async (dispatch) => {
  const kept = await keptTexts.get(KEPT_AS)
  if (!kept) return false
  dispatch(forgetText(KEPT_AS))
  dispatch(push(PAGE_NAMES.ITEM_CHAT_PAGE, JSON.parse(kept)))
  return true
}
