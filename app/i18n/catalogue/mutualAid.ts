/**
 * Texts for offering help to neighbours: the form with its alerts and confirmations, the choice of
 * a place, the banner and the feed. None of them takes an argument. The first key starts with
 * 'interface.' although it is defined here, so a prefix doesn't tell which module holds a key. Its
 * text quotes the label 'I live locally at' word for word, so a change to that label has to be
 * made there too. The keys ending in '__viewshot' are separate wordings that close with a colon;
 * the one for help_with extends the hint's sentence, not the label's.
 */
export const mutualAid = {
  'interface.help.no_place':
    "We couldn't find out where you are - please tap 'I live locally at' and choose a place",
  'page.mutual_aids.action.continue': 'Continue',
  'page.mutual_aids.action.delete': 'Delete Post',
  'page.mutual_aids.alert.failed_to_delete': 'Failed to delete Mutual Aid.\nPlease try again later',
  'page.mutual_aids.alert.failed_to_submit': 'Failed to submit Mutual Aid.\nPlease try again later',
  'page.mutual_aids.alert.no_options': 'Please choose at least one way to help!',
  'page.mutual_aids.banner.message0': 'Hello! ',
  'page.mutual_aids.banner.message1':
    'If you are elderly, disabled, self-isolating or worried about Coronavirus, I can help!',
  'page.mutual_aids.banner.message1a':
    'If you are elderly, disabled, self-isolating or worried about Coronavirus, these people have offered to help - just tap to get in touch with them!',
  'page.mutual_aids.confirmation.delete.title': 'Are you sure to delete the Mutual Aid?',
  'page.mutual_aids.confirmation.discard.title': 'Are you sure to discard the changes?',
  'page.mutual_aids.dialog.share.button.share': 'Share',
  'page.mutual_aids.dialog.share.message': 'Now spread the word that you’re able to help!',
  'page.mutual_aids.dialog.share.title': 'Thank you',
  'page.mutual_aids.edit.title': 'Edit',
  'page.mutual_aids.help_with.option.chat': 'A friendly chat',
  'page.mutual_aids.help_with.option.mail': 'Posting mail',
  'page.mutual_aids.help_with.option.shopping': 'Picking up shopping',
  'page.mutual_aids.help_with.option.supplies': 'Urgent supplies',
  'page.mutual_aids.hint.help_with': "❤ Just message me, I'll do my best to help you (for free!)",
  'page.mutual_aids.label.help_with': 'I can help with:',
  'page.mutual_aids.label.help_with__viewshot': "❤ Just message me, I'll do my best to help you (for free!):",
  'page.mutual_aids.label.location': 'I live locally at',
  'page.mutual_aids.label.location__viewshot': 'I live locally at:',
  'page.mutual_aids.label.name': 'My name is',
  'page.mutual_aids.new.title': 'Offer Help',
  'page.mutual_aids.set_location.apply': 'Apply',
  'page.mutual_aids.set_location.disclaimer': 'Your exact location is never shown to anyone',
  'page.mutual_aids.set_location.exceed_distance':
    'For safeguarding, you can only offer help within walking distance of your current location',
  'page.mutual_aids.set_location.title': 'I live locally at',
  'page.mutual_aids.warning0':
    'Coronavirus is contagious. Please take every precaution. Avoid all physical contact. Wash your hands regularly. Leave items on the doorstep. Follow the advice of the health authorities.',
  'page.mutual_aids.warning1':
    'Your contact details and exact location are never revealed - a request for help arrives as a Tolvane Chat message. By offering help, you confirm that you are not barred from these activities.',
  'page.mutual_aids_feed.title': 'Help Nearby',
}
