/**
 * Holds the chat texts for notices around a listing: edits, removal, sale, relisting, ratings,
 * reminders and people joining or leaving. Keys ending in a view put the reader before `_sees_`,
 * so `edit_title.seller_sees_seller` says "You" where `buyer_sees_seller` names the seller;
 * joining, leaving and removal of a user have a single text for everyone. The rating keys carry a
 * second colon, as in `rated:happy`, and exist only as labels. The title and description notices
 * end in "to" without an argument for the new value, whereas the price notices insert theirs after
 * a line break.
 */
export const chatNotices = {
  'page.chat.system_message.system:add_photo.buyer_sees_seller':
    '{SELLER_FIRST_NAME} added {NUMBER_OF_ITEM_PHOTOS} new photos',
  'page.chat.system_message.system:add_photo.member_sees_seller':
    '{SELLER_FIRST_NAME} added {NUMBER_OF_ITEM_PHOTOS} new photos',
  'page.chat.system_message.system:add_photo.seller_sees_seller':
    '{SELLER_FIRST_NAME} added {NUMBER_OF_ITEM_PHOTOS} new photos',
  'page.chat.system_message.system:edit_category.buyer_sees_seller':
    "{SELLER_FIRST_NAME} updated this item's category",
  'page.chat.system_message.system:edit_category.member_sees_seller':
    "{SELLER_FIRST_NAME} updated this item's category",
  'page.chat.system_message.system:edit_category.seller_sees_seller': "You updated this item's category",
  'page.chat.system_message.system:edit_description.buyer_sees_seller':
    '{SELLER_FIRST_NAME} updated the item description to',
  'page.chat.system_message.system:edit_description.member_sees_seller':
    '{SELLER_FIRST_NAME} updated the item description to',
  'page.chat.system_message.system:edit_description.seller_sees_seller':
    'You updated the item description to',
  'page.chat.system_message.system:edit_increase_price.buyer_sees_seller':
    '{SELLER_FIRST_NAME} increased the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_increase_price.member_sees_seller':
    '{SELLER_FIRST_NAME} increased the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_increase_price.seller_sees_seller':
    'You increased the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_location.buyer_sees_seller':
    "{SELLER_FIRST_NAME} updated this item's location",
  'page.chat.system_message.system:edit_location.member_sees_seller':
    "{SELLER_FIRST_NAME} updated this item's location",
  'page.chat.system_message.system:edit_location.seller_sees_seller': "You updated this item's location",
  'page.chat.system_message.system:edit_multiple.buyer_sees_seller':
    '{SELLER_FIRST_NAME} updated the item info about\n {ITEM_CHAT_PRODUCT_NAME}',
  'page.chat.system_message.system:edit_multiple.member_sees_seller':
    '{SELLER_FIRST_NAME} updated the item info about\n {ITEM_CHAT_PRODUCT_NAME}',
  'page.chat.system_message.system:edit_multiple.seller_sees_seller':
    'You updated the item info about\n {ITEM_CHAT_PRODUCT_NAME}',
  'page.chat.system_message.system:edit_price.buyer_sees_seller':
    '{SELLER_FIRST_NAME} reduced the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_price.member_sees_seller':
    '{SELLER_FIRST_NAME} reduced the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_price.seller_sees_seller':
    'You reduced the price from\n {SERVER_FORMATTED_PRICE_RANGE}',
  'page.chat.system_message.system:edit_title.buyer_sees_seller':
    '{SELLER_FIRST_NAME} updated the item title to',
  'page.chat.system_message.system:edit_title.member_sees_seller':
    '{SELLER_FIRST_NAME} updated the item title to',
  'page.chat.system_message.system:edit_title.seller_sees_seller': 'You updated the item title to',
  'page.chat.system_message.system:item_removed.buyer_sees_seller':
    'Sorry, {SELLER_FIRST_NAME} just removed this item\n- ask them if they have any more like this, or check out their other items 😊',
  'page.chat.system_message.system:item_removed.label': 'Item removed',
  'page.chat.system_message.system:item_removed.member_sees_seller':
    'Sorry, {SELLER_FIRST_NAME} just removed this item\n- ask them if they have any more like this, or check out their other items 😊',
  'page.chat.system_message.system:item_removed.seller_sees_seller':
    'You just removed this item\n- have an extra one like this? Add it! Or suggest to {BUYER_FIRST_NAME} to check out your other items 😊',
  'page.chat.system_message.system:item_sold.buyer_sees_seller':
    'Sorry, someone else just bought this item\n- ask {SELLER_FIRST_NAME} if they have any more like this, or check out their other items 😊',
  'page.chat.system_message.system:item_sold.label': 'Sold',
  'page.chat.system_message.system:item_sold.member_sees_seller':
    'Sorry, someone else just bought this item\n- ask {SELLER_FIRST_NAME} if they have any more like this, or check out their other items 😊',
  'page.chat.system_message.system:item_sold.seller_sees_seller':
    'You just sold this item to {ACTUAL_BUYER_NAME}\n- have an extra one like this? Add it! Or suggest to {BUYER_FIRST_NAME} to check out your other items 😊',
  'page.chat.system_message.system:join_chat': '{SENDER_FULL_NAME} added {OTHER_USER_FULLNAME} to the chat!',
  'page.chat.system_message.system:join_group': '{SENDER_FULL_NAME} joined',
  'page.chat.system_message.system:leave_chat': '{SENDER_FULL_NAME} left',
  'page.chat.system_message.system:rated:happy.label.buyer_sees_buyer':
    'You gave {SELLER_FIRST_NAME} a thumbs up!',
  'page.chat.system_message.system:rated:happy.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} gave you a thumbs up!',
  'page.chat.system_message.system:rated:happy.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} gave {SELLER_FIRST_NAME} a thumbs up!',
  'page.chat.system_message.system:rated:happy.label.member_sees_seller':
    '{SELLER_FIRST_NAME} gave {BUYER_FIRST_NAME} a thumbs up!',
  'page.chat.system_message.system:rated:happy.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} gave you a thumbs up!',
  'page.chat.system_message.system:rated:happy.label.seller_sees_seller':
    'You gave {BUYER_FIRST_NAME} a thumbs up!',
  'page.chat.system_message.system:rated:unhappy.label.buyer_sees_buyer':
    'You gave {SELLER_FIRST_NAME} a suggestion',
  'page.chat.system_message.system:rated:unhappy.label.buyer_sees_seller':
    '{SELLER_FIRST_NAME} gave you a suggestion',
  'page.chat.system_message.system:rated:unhappy.label.member_sees_buyer':
    '{BUYER_FIRST_NAME} gave {SELLER_FIRST_NAME} a suggestion',
  'page.chat.system_message.system:rated:unhappy.label.member_sees_seller':
    '{SELLER_FIRST_NAME} gave {BUYER_FIRST_NAME} a suggestion',
  'page.chat.system_message.system:rated:unhappy.label.seller_sees_buyer':
    '{BUYER_FIRST_NAME} gave you a suggestion',
  'page.chat.system_message.system:rated:unhappy.label.seller_sees_seller':
    'You gave {BUYER_FIRST_NAME} a suggestion',
  'page.chat.system_message.system:relist.buyer_sees_seller':
    "{SELLER_FIRST_NAME} has added back this item for sale - \nif you're still interested, make sure you agree faster this time!",
  'page.chat.system_message.system:relist.label': 'Item relisted',
  'page.chat.system_message.system:relist.member_sees_seller':
    '{SELLER_FIRST_NAME} has added back this item for sale',
  'page.chat.system_message.system:relist.seller_sees_seller':
    "You've added back this item for sale - \ncontinue chatting to people who were interested previously \nand share it with friends to sell it quicker!",
  'page.chat.system_message.system:remove_user': '{SENDER_FULL_NAME} removed {MEMBER_FULL_NAME}',
  'page.chat.system_message.system:snoozed_reminder.buyer_sees_seller':
    '{SELLER_FIRST_NAME} just received a reminder about your message - in the meantime, try searching for similar listings by tapping below 😊',
  'page.chat.system_message.system:snoozed_reminder.label': 'Reminder sent',
  'page.chat.system_message.system:snoozed_reminder.seller_sees_buyer':
    "{BUYER_FIRST_NAME} just received a reminder about your message - in the meantime, try creating listings of other items you're selling to build awareness of your shop 😊",
  'page.chat.system_message.system:thanks_using_tolvane.buyer_sees_buyer':
    "By using Tolvane we're all coming together in a sustainable way to build a happier, stronger, greener local community ♻️\nPlease help make your local community more sustainable by spreading the word about Tolvane amongst family, friends & colleagues 💚",
  'page.chat.system_message.system:thanks_using_tolvane.label.buyer_sees_buyer':
    'Thank you for using Tolvane!',
  'page.chat.system_message.system:thanks_using_tolvane.label.seller_sees_seller':
    'Thank you for using Tolvane!',
  'page.chat.system_message.system:thanks_using_tolvane.seller_sees_seller':
    "By using Tolvane we're all coming together in a sustainable way to build a happier, stronger, greener local community ♻️\nPlease help make your local community more sustainable by spreading the word about Tolvane amongst family, friends & colleagues 💚",
}
