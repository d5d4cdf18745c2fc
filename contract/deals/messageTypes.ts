// biome-ignore format: one line for each topic
export const MESSAGE_TYPES = [
  'normal', 'group_normal', 'group_image', 'direct:normal', 'unsupported',
  'product', 'product:by_team', 'direct:product',

  'system:offer', 'system:update_offer', 'system:cancel_offer', 'system:reject', 'system:accept', 'system:deal',
  'system:paypal_offer', 'system:paypal_offer_shipping', 'system:update_paypal_offer', 'system:paypal_reject',
  'system:paypal_benefits', 'system:request_paypal', 'system:disagree_paypal',
  'system:accept_pay_with_paypal', 'system:accept_pay_with_paypal_shipping', 'system:accept_pay_with_paypal_shipping_no_address',
  'system:seller_pay_with_paypal', 'system:seller_pay_with_paypal_shipping',
  'system:pay_with_paypal', 'system:pay_with_paypal_shipping',
  'system:paypal_transferred', 'system:paypal_capture_failed',
  'system:request_pick_up', 'system:accept_pick_up', 'system:reject_pick_up', 'system:cancel_pick_up',
  'system:cancel_deal', 'system:request_cancel_deal', 'system:accept_cancel_deal', 'system:reject_cancel_deal',
  'system:auto_settlement', 'system:auto_settlement_shipment',
  'system:pre_auto_settlement_accepted', 'system:pre_auto_settlement_pre_accept',
  'system:confirm_exchange', 'system:exchanged', 'system:cancel_exchange',
  'system:seller_exchanged_in_person', 'system:buyer_exchanged_in_person', 'system:seller_shipped', 'system:buyer_received',
  'system:rated', 'system:thanks_using_tolvane', 'system:snoozed_reminder',

  'system:edit_title', 'system:edit_description', 'system:edit_price', 'system:edit_increase_price',
  'system:edit_category', 'system:edit_location', 'system:edit_multiple', 'system:add_photo',
  'system:item_sold', 'system:item_removed', 'system:relist',
  'system:join_chat', 'system:leave_chat', 'system:remove_user', 'system:join_group',
] as const

/** The types that this version knows. A newer back end may send others, so a record's `type` is any text. */
export type MessageType = (typeof MESSAGE_TYPES)[number]

export const isSystemMessage = (type: string): boolean => type.startsWith('system:')

export const IMAGE_TYPES = ['camera', 'gallery'] as const
export type ImageType = (typeof IMAGE_TYPES)[number]
