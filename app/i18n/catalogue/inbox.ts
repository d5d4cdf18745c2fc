/**
 * Holds the English text of the chat list: its titles, tabs, empty states, group and item actions,
 * and row previews that don't depend on the viewer being buyer, seller or member. Previews with
 * SENDER_ROLE read "You" for myself and otherwise a name; in {{NAME}} the outer braces bound the
 * branch and the inner ones mark the argument, so both pairs are needed. The image preview takes
 * SENDER_FULL_NAME where its neighbours take NAME. The max type in {COUNT, max, 99} is not built
 * into ICU, so the formatter must be given it.
 */
export const inbox = {
  'page.archivedchats.label.no_archived_chats': 'There are no archived chats.',
  'page.archivedchats.title': 'Archived Chats',
  'page.inbox.label.browse_group_items': 'Browse Group Items',
  'page.inbox.label.create_group': 'New Group',
  'page.inbox.label.empty_chat_list':
    'Start chatting today - \nask a question, or just say hi!\n\n😃🏃👍\n\nEverything is only a walk away, \nso can be yours in 10 minutes 🎉',
  'page.inbox.label.invite_friends': 'Invite Friends',
  'page.inbox.label.see_item': 'See Item',
  'page.inbox.label.share_and_start_chat': 'SHARE & START CHATS',
  'page.inbox.label.share_group': 'Share Group',
  'page.inbox.label.share_item': 'Share Item',
  'page.inbox.label.someone_added_a_new_product':
    '{SENDER_ROLE, select, myself {You} other {{NAME}}} added a new product',
  'page.inbox.label.someone_added_a_new_product_by_team':
    '{SENDER_ROLE, select, myself {You} other {{NAME}}} added a team listing',
  'page.inbox.label.someone_sent_an_image':
    '{SENDER_ROLE, select, myself {You} other {{SENDER_FULL_NAME}}} sent an image',
  'page.inbox.label.someone_shared_a_product':
    '{SENDER_ROLE, select, myself {You} other {{NAME}}} shared a product',
  'page.inbox.label.your_alert_for_name_just_found_this': '⚡️Your alert for ‘{NAME}’ just found this⚡️',
  'page.inbox.product_list.cell.product_interest_count': '{COUNT, max, 99}',
  'page.inbox.product_list.label.sell_now': 'Sell Now',
  'page.inbox.product_list.label.what_are_you_selling_today': 'What are you selling today?',
  'page.inbox.tab.active': 'Active',
  'page.inbox.tab.all': 'All',
  'page.inbox.tab.selling': 'Selling',
  'page.inbox.title': 'Chats',
}
