/**
 * Holds the English texts about boosting a listing, keyed by message name, with arguments in
 * braces that are filled in when a text is shown. Plural and select arguments choose a branch, and
 * `#` stands for the number: in `page.boost_plan_details.plan.details`, DAYS 1 with TYPE `near`
 * gives "1 day within walking distance", while DAYS 7 with any other TYPE gives "7 days beyond
 * walking distance".
 */
export const boosts = {
  'dialog.boost_share_prompt.button.boost': 'Boost Now',
  'dialog.boost_share_prompt.label.boost.description': 'Fast way to promote your item to over 3x more people',
  'dialog.boost_share_prompt.label.share.title': 'Share with friends',
  'dialog.boost_share_prompt.label.title': 'Sell faster!',
  'interface.boost.until': 'until {DATE}',
  'notification.boost.reminder':
    "Want to sell your '{PRODUCT_NAME}' faster? Boost it for as little as {PRICE_PER_DAY} per day 🚀 👭 🎉",
  'page.boost_plan_details.plan.details':
    '{DAYS, plural, =1 {1 day} other {# days}} {TYPE, select, near {within} other {beyond}} walking distance',
  'page.boost_plan_details.title': 'Boost Plan Details',
  'page.boost_plan_details.title.details': 'DETAILS',
  'view.boost_product.boost_now': 'Boost Now',
  'view.boost_product.subtitle': 'Put your listing in front of more people and sell it faster',
  'view.boost_product.title': 'Boost your listing 🚀',
  'view.productPromotionPlanList.item.name': '{DAY, plural, =1 {1 day} other {# days}}',
  'view.productPromotionPlanList.section0.header.title': 'Within walking distance',
  'view.productPromotionPlanList.section1.header.title': 'Beyond walking distance',
  'view.product_toolbar.boost': 'Boost',
  'view.product_toolbar.boosted': 'Boosted',
}
