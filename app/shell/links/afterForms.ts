import type { Modal } from '../../navigation/navigation'
import { whenUndisturbed } from '../../prompts/undisturbed'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { PAGE_NAMES, type RouteName } from '../../store/vocabulary/routeNames'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { hasUnsavedEntries } from '../../ui/forms/UnsavedEntries'
import type { Opening } from './destinations'

/** A link must not close these: a new account needs its profile, and the others would lose what was entered. */
const FORMS: readonly RouteName[] = [
  PAGE_NAMES.CREATE_PROFILE_PAGE,
  PAGE_NAMES.SELL_ITEM_PAGE,
  PAGE_NAMES.EDIT_PRODUCT_PAGE,
  PAGE_NAMES.NEW_GROUP_PAGE,
  PAGE_NAMES.FEED_EDIT_MUTUAL_AIDS_PAGE,
]

/** When one of these follows, the form has done its work. */
const SEQUELS: readonly RouteName[] = [PAGE_NAMES.SELL_ITEM_SUCCESS_PAGE, PAGE_NAMES.GROUP_INVITE_PAGE]

function isUnfinished({ routes }: Modal) {
  const has = (pages: readonly RouteName[]) => routes.some(({ routeName }) => pages.includes(routeName))
  return has(FORMS) && !has(SEQUELS)
}

/** Lets an opening wait for the form that it would close. An open dialog or list of choices gives way to it. */
export const afterForms =
  (opening: Opening): Opening =>
  async (dispatch, getState) => {
    if (getState().navigation.modals.some(isUnfinished) || hasUnsavedEntries())
      return (await whenUndisturbed(() => dispatch(opening))) ?? false
    dispatch(actionSheetAction.dismiss())
    await TolvaneDialog.giveWay()
    return dispatch(opening)
  }
