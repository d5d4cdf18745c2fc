/**
 * Texts for inviting people and sharing shops, listings and groups, mostly keyed by what is shared
 * and then by channel. The 'share.' email bodies are HTML, with <br> for line breaks and URL
 * filled in twice, as link target and as link text; the 'deep_link.' email bodies are plain text
 * with \n, so the two need different handling. Placeholders in straight quotes rely on apostrophes
 * being literal: NAME 'Lamp' and PRICE '£5' give "Selling my 'Lamp' for £5", whereas standard ICU
 * quoting would print {NAME} unfilled. NAME varies in meaning by key, from a group to an item to
 * the account after '@'.
 */
export const sharing = {
  'deep_link.chat.default_message':
    "I'm chatting about this ‘{PRODUCT_NAME}’ on Tolvane - it would be great if you joined the chat to help 🙏\nIt's quick and easy: follow this link {URL} to download the free app and join.\nSee you there 😊",
  'deep_link.chat.default_message.email':
    "Hey,\n\nI'm chatting about this ‘{PRODUCT_NAME}’ on Tolvane - it would be great if you joined the chat to help 🙏\n\nIt's quick and easy: follow this link {URL} to download the free app and join.\n\nSee you there 😊\n\n{SENDER_FULL_NAME}",
  'deep_link.chat.title': "Quick help with this '{PRODUCT_NAME}'",
  'deep_link.group.default_message':
    "Check out our ‘{NAME}’ group on Tolvane - a better, trusted way to chat, share, buy and sell 😊\nIt's quick and easy: follow this link {URL} to download the free app and join.\nSee you there 🙏",
  'deep_link.group.default_message.email':
    "Hey,\n\nCheck out our ‘{NAME}’ group on Tolvane - a better, trusted way to chat, share, buy and sell 😊\nIt's quick and easy: follow this link {URL} to download the free app and join.\nSee you there 🙏\n\n{SENDER_FULL_NAME}",
  'deep_link.group.title': 'Check out our ‘{NAME}’ group on Tolvane!',
  'page.choose_follower.label.empty': 'Your followers will appear here\n- invite friends to build followers!',
  'page.choose_follower.label.sharing_is_helping': '😘 Sharing is Helping 😘',
  'page.choose_follower.label.your_tolvane_followers': 'Your Tolvane Followers',
  'page.choose_follower.label.your_tolvane_groups_followers': 'Your Tolvane Groups & Followers',
  'page.choose_friend.button': 'Invite Friends to Chat Room',
  'page.choose_friend.title': 'Invite Tolvane Friends',
  'page.invite.invite_button': 'Invite Friends',
  'page.invite.section.header.share_panel': 'SHARE LINK',
  'page.invite_friends_from_address_book.title': 'My Contacts',
  'share.invite_sms_content':
    "Hey {THEIR_NAME}, {MY_NAME} here - let's switch to Tolvane to buy, sell & save locally: {URL}",
  'share.me.content.email':
    'Hey,<br><br>I\'ve got a shop on Tolvane! Know anyone who may be interested?<br><br><a href="{URL}">{URL}</a>',
  'share.me.content.facebook': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.content.messenger': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.content.native_share': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.content.sms': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.content.twitter': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.content.whatsapp': 'Check out my shop on Tolvane! Know anyone who may be interested?\n{URL}',
  'share.me.title.email': 'Check out my shop on Tolvane!',
  'share.mutual_aid.content':
    'If you are elderly, disabled, self-isolating or worried about Coronavirus, please get in touch.\n{URL}',
  'share.mutual_aid.title': 'I can help!',
  'share.my_item.content.email':
    'Hey,<br><br>I\'ve shared this on Tolvane! Know anyone who may be interested?<br><br><strong>{PRODUCT_NAME}</strong><br><a href="{URL}">{URL}</a>',
  'share.my_item.content.facebook': "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.content.messenger': "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.content.native_share':
    "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.content.sms': "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.content.twitter': "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.content.whatsapp': "I've shared this on Tolvane! Know anyone who may be interested?\n{URL}",
  'share.my_item.title.email': "I've shared this on Tolvane!",
  'share.other_user.content.email':
    'Hey,<br><br>I found this shop you should check out on Tolvane! What do you think?<br><br><strong>{NAME}</strong><br><a href="{URL}">{URL}</a>',
  'share.other_user.content.facebook':
    'I found this shop you should check out on Tolvane! What do you think?\n{URL}',
  'share.other_user.content.messenger':
    'I found this shop you should check out on Tolvane! What do you think?\n{URL}',
  'share.other_user.content.native_share':
    'I found this shop you should check out on Tolvane! What do you think?\n{URL}',
  'share.other_user.content.sms':
    'I found this shop you should check out on Tolvane! What do you think?\n{URL}',
  'share.other_user.content.twitter': 'I found this shop you should check out on Tolvane\n{URL}',
  'share.other_user.content.whatsapp':
    'I found this shop you should check out on Tolvane! What do you think?\n{URL}',
  'share.other_user.title.email': 'Check out this shop on Tolvane!',
  'share.other_user_item.content.email':
    'Hey,<br><br>I found this on Tolvane! What do you think?<br><br><strong>{PRODUCT_NAME}</strong><br><a href="{URL}">{URL}</a>',
  'share.other_user_item.content.facebook': 'I found this on Tolvane! What do you think?\n{URL}',
  'share.other_user_item.content.messenger': 'I found this on Tolvane! What do you think?\n{URL}',
  'share.other_user_item.content.native_share': 'I found this on Tolvane! What do you think?\n{URL}',
  'share.other_user_item.content.sms': 'I found this on Tolvane! What do you think?\n{URL}',
  'share.other_user_item.content.twitter': 'I found this on Tolvane!\n{URL}',
  'share.other_user_item.content.whatsapp': 'I found this on Tolvane! What do you think?\n{URL}',
  'share.other_user_item.title.email': 'I found this on Tolvane!',
  'view.share.default_title': 'Share with friends',
  'view.share.instagram.alert.button': 'Open Instagram',
  'view.share.instagram.alert.content': "We've copied a caption for you - just paste it into your post",
  'view.share.instagram.alert.content.url_copied_to_clipboard':
    "We'll copy the link for you - just paste it into Instagram",
  'view.share.instagram.alert.title': 'Share on Instagram',
  'view.share.instagram.my_item': "Selling my '{NAME}' for {PRICE}. Chat with me on Tolvane to get it!",
  'view.share.instagram.others_item': "Check out this '{NAME}' for {PRICE} on Tolvane!",
  'view.share.instagram.static':
    'Download the free app now by tapping the link on @{NAME} #tolvane #preloved #secondhand #shoplocal',
  'view.share.label.boost_post': 'Boost listing',
  'view.share.label.copy_link': 'Copy Link',
  'view.share.label.copy_link_to_clipboard': 'Copy link to clipboard',
  'view.share.label.share_elsewhere': 'Share elsewhere',
  'view.share.label.share_on_facebook': 'Share on Facebook',
  'view.share.label.share_on_instagram': 'Share on Instagram',
  'view.share.label.share_on_messenger': 'Share on Messenger',
  'view.share.label.share_on_twitter': 'Share on Twitter',
  'view.share.label.share_on_whatsapp': 'Share on Whatsapp',
  'view.share.label.share_to_tolvane': 'Share to Tolvane',
  'view.share.label.share_via_email': 'Share via email',
  'view.share.label.share_via_other': 'Share via another app',
  'view.share.label.share_via_sms': 'Share via SMS',
  'view.share.title.profile':
    'Share your shop to sell faster & make your local community happier, stronger, greener',
  'view.share.title.profile.others':
    'Share this shop to make your local community happier, stronger, greener',
  'view.share.tolvane.static':
    "Hey, check out Tolvane. It's the easy way to buy and sell our preloved stuff locally 😀🏃👍 Get the free app today from {URL}",
  'view.share.user.myself': 'Hi! Check out my stuff for sale on Tolvane 😃🏃👍 {URL}',
  'view.share.user.others': "Hi! Check out {NAME}'s stuff for sale on Tolvane 😃🏃👍 {URL}",
}
