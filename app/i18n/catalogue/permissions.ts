/**
 * Texts that ask for access to camera, contacts, location, photos and notifications, or explain
 * how to allow it later, plus notices about files left out. The plural branches hold the verb as
 * well as the noun, because the ending is shared: COUNT 1 gives 'One photo was left out: …', COUNT
 * 3 gives '3 photos were left out: …', and 0 falls to the 'other' branch. PLATFORM 'ios' yields
 * 'Settings -> Privacy -> Location Services', while any other value yields 'Settings -> Location'.
 * The contacts text states what is sent and what is kept, so it has to change along with that
 * handling.
 */
export const permissions = {
  'device.contacts.import': 'Import a contacts file',
  'device.contacts.pick': 'Choose contacts',
  'device.contacts.title': 'Which contacts may Tolvane see?',
  'device.copied': 'Copied',
  'device.unreadable_photos':
    "{COUNT, plural, =1 {One of the files couldn't be read as a photo and was} other {# of the files couldn't be read as photos and were}} left out.",
  'device.surplus_photos':
    '{COUNT, plural, =1 {One photo was} other {# photos were}} left out: there is no room for more.',
  'device.open_outside': 'Open in a new tab',
  'device.settings_help.content':
    'Open the settings of this site in your browser, allow what Tolvane may use, and reload the page.',
  'device.settings_help.title': 'Change this in your browser',
  'permission.camera.request': 'Allow Tolvane to use your camera to take photos and videos',
  'permission.camera.settings': 'Allow Tolvane to use your camera and photos in Settings',
  'permission.contact.content.tolvane_friends':
    "This allows you to find friends on Tolvane, now and when they join. For that, your contacts' names, phone numbers and e-mail addresses are sent to Tolvane, which keeps only the numbers.",
  'permission.contact.title.tolvane_friends': '"Tolvane" Would Like to Access Your Contacts',
  'permission.label.go_to_settings': 'Go to Settings',
  'permission.label.try_again': 'Try Again',
  'permission.location.content.denied':
    "Tolvane needs your location to show what's nearby. You can allow it in Settings.",
  'permission.location.content.first':
    "Share your location to see what's for sale within walking distance. Your exact location is never shown to anyone.",
  'permission.location.content.sell':
    'Share your location so people nearby can find your listing. Your exact location is never shown to anyone.',
  'permission.location.failed':
    'We are unable to fetch your location. Please enable your location service at Settings -> {PLATFORM, select, ios {Privacy -> Location Services} other {Location}}',
  'permission.location.rationale':
    "Without your location, we can't show you what's nearby or show your listings to your neighbours.",
  'permission.location.settings': 'Please allow Tolvane to use your location in Settings',
  'permission.location.title.denied': 'Location is turned off',
  'permission.location.title.first': 'Allow Tolvane to use your location?',
  'permission.location.title.second': 'Tolvane works best with your location',
  'permission.photo.content': 'Tolvane needs access to your photos for this. You can allow it in Settings.',
  'permission.photo.request': 'Allow Tolvane to access your photos',
  'permission.push.content': 'Turn on notifications in Settings, so you never miss a message or an offer.',
  'permission.push.title': "Don't miss out!",
}
