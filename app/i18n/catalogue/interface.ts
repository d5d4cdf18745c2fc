/** Texts of the shared widgets, and the names that assistive technology gives to controls without a text. */
export const interfaceTexts = {
  'interface.back': 'Back',
  'interface.clear_text': 'Clear text',
  'interface.failed.text': 'Check your connection and give it another go.',
  'interface.failed.title': "That didn't load",
  'interface.invalid_field': 'This field needs attention',
  'interface.jump_to_section': 'Jump to {TITLE}',
  'interface.load_picture': 'Load picture',
  'interface.loading': 'Loading',
  'interface.next_page': 'Next page',
  'interface.page_of': 'Page {PAGE} of {COUNT}',
  'interface.pages': 'Pages',
  'interface.previous_page': 'Previous page',
  'interface.try_again': 'Try again',
}
