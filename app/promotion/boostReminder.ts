import { type TypedId, typeless } from '../../contract/values'
import { LocalNotifications } from '../../device/notifications/localNotifications'
import { AppState } from '../../device/phone/appState'
import { formatPriceWithLocalizationAware } from '../i18n/numbers'
import { translate } from '../i18n/translate'
import type { RootState } from '../store/currentStore'
import { getEntity } from '../store/entities/entitySelectors'
import { eventBus } from '../store/eventBus'
import { PRODUCT_PROMOTION_REMINDER_PUSH_DELAY } from '../store/vocabulary/limits'
import { getBoostPlans, getCanBoostNow } from './productPromotion'

export const BOOST_DIALOG_DECLINED = 'boost_dialog_declined'

declare module '../store/eventBus' {
  interface BusEvents {
    [BOOST_DIALOG_DECLINED]: [productTypedId: TypedId<'product'>]
  }
}

const REMINDER_ID = 'boost-reminder'
const DELAY_MS = PRODUCT_PROMOTION_REMINDER_PUSH_DELAY * 1000

/** Null once the listing is boosted or gone, or another person uses the app. */
function reminderText(state: RootState, productTypedId: TypedId<'product'>): string | null {
  const [cheapest] = getBoostPlans(state, productTypedId).sort((a, b) => a.price_per_day - b.price_per_day)
  if (!cheapest || !getCanBoostNow(state, productTypedId)) return null
  return translate('notification.boost.reminder', {
    PRODUCT_NAME: getEntity(state, 'product', productTypedId)?.name ?? '',
    PRICE_PER_DAY: formatPriceWithLocalizationAware({
      price: cheapest.price_per_day,
      currencyCode: cheapest.currency,
      ceiling: true,
    }),
  })
}

/** Reminds somebody who has looked at the plans without buying and then stays away, once for each listing and run. */
export function remindOfBoosts(getState: () => RootState) {
  const reminded = new Set<TypedId<'product'>>()
  let declined: TypedId<'product'> | undefined
  let scheduled: { productTypedId: TypedId<'product'>; dueAt: number } | undefined

  function onLeave(productTypedId: TypedId<'product'>) {
    const body = reminderText(getState(), productTypedId)
    if (!body || scheduled || reminded.has(productTypedId)) return
    scheduled = { productTypedId, dueAt: Date.now() + DELAY_MS }
    void LocalNotifications.schedule({
      id: REMINDER_ID,
      body,
      afterMs: DELAY_MS,
      data: {
        tolvane_notification_type: 'promoteProductNotification',
        tolvane_message_ios: body,
        tolvane_product_id: typeless(productTypedId),
      },
    })
  }

  function onReturn() {
    if (!scheduled) return
    if (Date.now() >= scheduled.dueAt) reminded.add(scheduled.productTypedId)
    else void LocalNotifications.cancel(REMINDER_ID)
    scheduled = undefined
  }

  return [
    eventBus.addListener(BOOST_DIALOG_DECLINED, (productTypedId) => {
      declined = productTypedId
    }),
    AppState.addListener('change', (appState) => {
      if (appState === 'active') onReturn()
      if (appState === 'background' && declined) onLeave(declined)
    }),
  ]
}
