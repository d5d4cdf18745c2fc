/** Texts that are resolved without arguments and handed to the native views. */
export const nativeViews = {
  line_1_number_unknown: "Couldn't auto fill in your phone number.",
  msg_camera_permission_denied: 'Cannot open camera due to permission(s) denial',
  msg_contacts_permission_denied: 'Contacts permission denial',
  msg_request_permissions: 'You need to allow access to following permission(s)',
  'native.archive_button.archive': 'Archive',
  'native.archive_button.unarchive': 'Unarchive',
  'native.archived_label': 'ARCHIVED',
  'native.boost_button.boost': 'Boost',
  'native.boost_button.boosted': 'Boosted',
  'native.follow_button': 'Follow',
  'native.following_button': 'Following',
  'native.friends_button': 'Friends',
  'native.more_button': 'More',
  permission_rationale_camera:
    'Tolvane needs to open your camera. Please enable it in Settings > Apps > Tolvane > Permissions.',
  permission_rationale_contacts:
    'Tolvane needs to read your contacts. Please enable it in Settings > Apps > Tolvane > Permissions.',
  permission_rationale_external_storage:
    'Tolvane needs to read your external storage. Please enable it in Settings > Apps > Tolvane > Permissions.',
  permission_rationale_geolocation:
    'Tolvane needs to your GPS to show items nearby. Please enable it in Settings > Apps > Tolvane > Permissions.',
  permission_rationale_read_phone_state: 'Tolvane can auto fill in your phone number.',
  permission_rationale_receive_sms:
    'Tolvane needs to read your SMS for verification code. Please enable it in Settings > Apps > Tolvane > Permissions.',
  'product_list.count': '{COUNT, plural, =1 {1 Chat} other {# Chats}}',
  product_list_team_placecholder_description:
    'Get help from family & friends to sell faster & better! Every chat includes the team! Get your listing featured!',
  product_list_team_placecholder_title: 'Add Team to Listing',
  request_geolocation_permission_msg:
    'Tolvane needs your GPS to show items nearby. Please enable it in Settings > Apps > Tolvane > Permissions.',
  request_geolocation_permission_title: 'We need your geo location',
  request_permission_retry: 'Retry',
  sell_in_group: 'Sell in Group',
  tolvane_app_name: 'Tolvane',
  what_are_you_selling_today: 'What are you\nselling today?',
}
