/**
 * Maps flat message keys to English text for alerts, account closing and deactivation, the team
 * tutorial, a banner, flag reports and the rating prompts. Values follow ICU message syntax: a
 * name in braces is an argument the caller supplies, and select picks a branch by exact match,
 * falling back to other, so PLATFORM ios gives App Store and any other value Play Store. In
 * view.nps.option the space inside each branch separates number from label: NUM 1 gives "1 Very
 * Unlikely", 7 just "7". Account closing words step one for email, mobile or other, but step two
 * only for email and mobile, since other promises no confirmation message.
 */
export const dialogs = {
  'alert.comment_empty': 'Please write something to process',
  'alert.deactivate.content': "You've deactivated",
  'alert.deactivate.title': 'Deactivated',
  'alert.reactivate.email': 'This account has been deactivated. We have sent you an email to reactivate it.',
  'alert.reactivate.sms': 'This account has been deactivated. We have sent you a SMS to reactivate it.',
  'alert.verification_email.sent': 'Verification email sent',
  'app.alert.button.go_to_app_store': 'Go to {PLATFORM, select, ios {App Store} other {Play Store}}',
  'app.alert.content.account_suspended': 'Sorry, your account is disabled.',
  'app.alert.content.cache_corrupted':
    "Sorry, there's a problem with your local cache - just takes a few seconds to login again 🙏",
  'app.alert.content.device_offline':
    "Sorry, you don't seem to have an internet connection at the moment - try again 🙏",
  'app.alert.content.server_maintenance':
    'Sorry, Tolvane is currently under maintenance - please visit again soon 🙏',
  'app.alert.content.update_app':
    'We have a new version on {PLATFORM, select, ios {App Store} other {Play Store}}, please update Tolvane first',
  'app.alert.title.update_app': 'Please update Tolvane',
  'dialog.close_account.button.close_account': 'Leave forever',
  'dialog.close_account.button.deactivate_account': 'Deactivate account',
  'dialog.close_account.close-acc-step1.description.email':
    "Your shop, the trust you've built up, your followers, listings and chats will be lost for good.\n\nAfter this, check {EMAIL} to confirm closing your account.\n\nIf you might want to use Tolvane again, deactivate your account instead - your listings and shop stay hidden in the meantime.",
  'dialog.close_account.close-acc-step1.description.mobile':
    "Your shop, the trust you've built up, your followers, listings and chats will be lost for good.\n\nAfter this, check your SMS to confirm closing your account.\n\nIf you might want to use Tolvane again, deactivate your account instead - your listings and shop stay hidden in the meantime.",
  'dialog.close_account.close-acc-step1.description.other':
    "Your shop, the trust you've built up, your followers, listings and chats will be lost for good.\n\nIf you might want to use Tolvane again, deactivate your account instead - your listings and shop stay hidden in the meantime.",
  'dialog.close_account.close-acc-step1.title': 'Leave forever?',
  'dialog.close_account.close-acc-step2.description.email':
    'To finish closing your account, check your inbox for the confirmation email we just sent you.',
  'dialog.close_account.close-acc-step2.description.mobile':
    'To finish closing your account, check your SMS for the confirmation we just sent you.',
  'dialog.close_account.close-acc-step2.title.email': 'Check your inbox',
  'dialog.close_account.close-acc-step2.title.mobile': 'Check your SMS',
  'dialog.close_account.deactivate-acc.description':
    'Whenever you want to use Tolvane again, just log back in.\n\nIn the meantime, no one will see your listings or your shop profile.',
  'dialog.close_account.deactivate-acc.title': "You're welcome back anytime!",
  'dialog.forgot_password.description':
    'An e-mail has been sent to your e-mail address. Please follow the instructions to reset your password.',
  'dialog.forgot_password.title': 'E-MAIL SENT',
  'dialog.team_tuturial.button': 'Tell me more...',
  'dialog.team_tuturial.button.last': 'Great!',
  'dialog.team_tuturial.page1.content': 'Your team is socially verifying your listing!',
  'dialog.team_tuturial.page1.title': 'Build more trust',
  'dialog.team_tuturial.page2.content': 'Your team can easily share your listing to help you sell faster!',
  'dialog.team_tuturial.page2.title': 'Reach more people',
  'dialog.team_tuturial.page3.content': 'Every chat includes the team, so they can chip in with answers!',
  'dialog.team_tuturial.page3.title': 'Help with questions',
  'dialog.team_tuturial.page4.content': 'Your team can help coordinate or do an exchange for you :)',
  'dialog.team_tuturial.page4.title': 'Better exchanges',
  'dialog.uk_banner.paragraph0': 'One spring the streets fell quiet, and we all stayed at home.',
  'dialog.uk_banner.paragraph1':
    'We learned the names of the neighbours we used to hurry past. We left bread on doorsteps and drawings in windows.',
  'dialog.uk_banner.paragraph2':
    'We mended what was broken, shared what we had spare, and found how little we really needed.',
  'dialog.uk_banner.paragraph3':
    'With the engines still, the air cleared and the birds grew loud. The earth, left in peace for a while, began to heal.',
  'dialog.uk_banner.paragraph4': 'We missed each other, and so we looked after each other.',
  'dialog.uk_banner.paragraph5': "When the doors open again, let's take that kindness outside with us.",
  'dialog.uk_banner.paragraph6': '- The Tolvane team',
  'message.flag_product': 'Flag Product - {PRODUCT_NAME} ({PRODUCT_URL})\n{REASON}',
  'message.flag_user': 'Flag User - {USER_FULL_NAME} ({USER_URL})\n{REASON}',
  'message.help_grow_tolvane': 'Help grow tolvane - {REASON}',
  'view.nps.label.tell_us_a_bit_more_why_you_chose_': 'Tell us a bit more why you chose {NUM}?',
  'view.nps.option': '{NUM}{NUM, select, 1 { Very Unlikely} 10 { Very Likely} other {}}',
  'view.nps.page0.subtitle': 'Choose a score from 1 to 10',
  'view.nps.page0.title': 'How likely are you to recommend Tolvane to a friend?',
  'view.nps.page1.subtitle': 'Your feedback helps make Tolvane better',
  'view.nps.page1.title': 'Thank you!',
  'view.rate_at_store.ask_me_later': 'Ask me later',
  'view.rate_at_store.love_tolvane': 'Love Tolvane?',
}
