/** Given to chat texts as the argument of the same name; it leads to the PayPal settings page. */
export const PAYPAL_SETTINGS_IN_APP_LINK = 'tolvaneapp://paypal_setting'

/** Whether a link in a text may be followed: web pages and the app's one own link. */
export const mayOpen = (target: string): boolean =>
  /^https?:\/\//i.test(target) || target === PAYPAL_SETTINGS_IN_APP_LINK
