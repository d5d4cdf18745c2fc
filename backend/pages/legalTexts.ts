export interface LegalText {
  title: string
  summary: string
  sections: Record<string, string>
}

/** The texts, by the last segment of their address. */
export const legalTexts: Record<string, LegalText> = {
  'terms-of-use': {
    title: 'Terms of use',
    summary: 'What you can expect of Tolvane, and what it expects of you.',
    sections: {
      'What Tolvane is':
        'Tolvane lets people nearby find each other to buy, sell and give things away. A deal is between buyer and seller. Tolvane does not own, inspect or deliver what is listed.',
      'Your account':
        'Give a name that people can call you by, and keep your password and log-in codes to yourself. You can deactivate or close your account.',
      'Your listings':
        'List only what is yours to sell, and describe it truthfully. Your words and pictures stay yours; you allow Tolvane to store them and show them to others.',
      Costs:
        'Listing and chatting are free. Where something costs money, the app shows the amount before you agree.',
      'When things go wrong':
        'Look at an item before you pay, and meet where you feel safe. Listings and accounts that break the acceptable use policy may be removed. Tolvane is offered as it is and may sometimes be unavailable. Nothing here limits your rights by law.',
    },
  },
  'privacy-policy': {
    title: 'Privacy policy',
    summary: 'What is stored about you, why, and who sees it.',
    sections: {
      'What is stored':
        'Your name, picture, phone number or e-mail address, and your last position. What you list, like, view, search for and write. Your app version, language and time zone, and reports on use and crashes. Your address book only if you choose to look for friends.',
      Why: 'To show you what is nearby, to carry your messages and deals, to tell you what you asked to be told, and to find faults.',
      'What others see':
        'Your first name and initial, pictures, introduction, listings, likes, followers and ratings, and when you were last active. A listing shows a point some 300 metres from its true place. Others never see your phone number, e-mail address or exact position unless you tell them.',
      'Other services':
        'Services that deliver e-mails, text messages and notifications, look up addresses, sign you in or take a payment get what they need for that task.',
      'Your choices':
        'You can browse without sharing your device’s location, and switch notifications off. Closing your account removes your private details and takes your listings down.',
    },
  },
  'cookies-policy': {
    title: 'Cookies policy',
    summary: 'Tolvane follows nobody with cookies, but keeps a few things on your device.',
    sections: {
      'What stays on your device':
        'Your session, so that you stay logged in. Your settings and last position. Copies of listings, pictures and chats, so that the app opens quickly. While you sign in with Google, Facebook or Apple, a cookie that lets you come back; it ends after 20 minutes.',
      'How to remove it':
        'Logging out ends the session. Clearing this site’s data in your browser, or removing the app, deletes the rest.',
    },
  },
  'acceptable-use-policy': {
    title: 'Acceptable use policy',
    summary: 'Be the neighbour you would like to buy from.',
    sections: {
      'Do not list':
        'Anything stolen, counterfeit, recalled or illegal. Weapons, drugs, medicines, alcohol or tobacco. Live animals. Adult content. Other people’s personal data.',
      'Do not':
        'Mislead, threaten or harass anybody. Pretend to be somebody else. Send spam, fake ratings, or collect data about people from the app.',
      'If you see something wrong':
        'Report the listing or the person in the app. You can also block a person, and neither of you will see the other’s listings.',
    },
  },
}
