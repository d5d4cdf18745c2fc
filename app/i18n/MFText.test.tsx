// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { Text, type TextInput } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { appConfig } from '../config/appConfig'
import { PAYPAL_SETTINGS_IN_APP_LINK } from './linkTargets'
import { MFText, type MFTextProps } from './MFText'
import { MFTextInput } from './MFTextInput'

// Unmounts what each test rendered. `screen` searches the whole document body, so links left by an
// earlier test would be counted by the `getAllByRole` query below.
afterEach(cleanup)

const SHIPPING = 'page.chat.system_message.system:pay_with_paypal_shipping.seller_sees_buyer'
const OFFER = 'page.chat.system_message.system:offer.seller_sees_buyer'
const LEARN_MORE = 'page.chat.stay_safe_alert.content_0.learn_more'
/**
 * Written in the catalogue's own link notation, so it would turn into a link if arguments or ready
 * texts were parsed.
 */
const FORGED = '[Pay here](https://thief.example)'

/** Shows the text and presses each of its links. */
function show(props: MFTextProps) {
  const opened: string[] = []
  // `props` is spread last so that a case can override the defaults, as the row with `parseLink:
  // false` does.
  const { container } = render(<MFText parseLink onPressLink={(target) => opened.push(target)} {...props} />)
  // `queryAllByRole` gives an empty array when there are no links, where `getAllByRole` would
  // throw and fail the cases that expect none.
  for (const link of screen.queryAllByRole('link')) fireEvent.click(link)
  return { text: container.textContent, opened }
}

// Each row holds the props, the whole visible text and the targets opened, in order. The third row
// shows that `preformatted` wins over `mfKey` and keeps its brackets as plain text; the fourth
// that the space before "(optional)" comes from the suffix's own text.
test.each<[MFTextProps, string, string[]]>([
  [{ mfKey: LEARN_MORE }, ' (Learn more)', [appConfig.paypalSafetyUrl]],
  [{ mfKey: LEARN_MORE, parseLink: false }, ` ([Learn more](${appConfig.paypalSafetyUrl}))`, []],
  [{ mfKey: LEARN_MORE, preformatted: FORGED }, FORGED, []],
  [{ preformatted: 'Brand', mfKeySuffix: 'page.product_details.label.optional' }, 'Brand (optional)', []],
])('shows %o', (props, text, opened) => {
  expect(show(props)).toEqual({ text, opened })
})

test('what people wrote is never a link', () => {
  const { text, opened } = show({ mfKey: SHIPPING, mfArgs: { ADDRESS: FORGED } })
  expect(text).toContain(FORGED)
  // The exact list matters: the two links of the catalogue text open in order, and a third entry
  // would mean that the address had become pressable.
  expect(opened).toEqual([appConfig.paypalActivityUrl, appConfig.paypalSellerProtectionUrl])
})

// The link itself stands in the catalogue text, but its target arrives as an argument, so
// `mayOpen` has to decide for each value.
test.each([
  [PAYPAL_SETTINGS_IN_APP_LINK, true],
  ['javascript:alert(1)', false],
  ['tolvaneapp://other', false],
])('the target %s opens: %s', (target, opens) => {
  const { text, opened } = show({
    mfKey: OFFER,
    mfArgs: { PAYPAL_OFFERED: 'true', PAYPAL_SETTINGS_IN_APP_LINK: target },
  })
  // Holds for refused targets too: `renderLink` then returns the bare label, so the sentence stays
  // whole and only the press is lost.
  expect(text).toContain('(Learn more)')
  expect(opened).toEqual(opens ? [target] : [])
})

test('links are styled by their label', () => {
  // For the second link the function returns `false`, which React Native accepts as no style,
  // hence the empty opacity expected below.
  show({ mfKey: SHIPPING, linkStyle: (label) => label === 'Activity' && { opacity: 0.5 } })
  expect(screen.getAllByRole('link').map((link) => link.style.opacity)).toEqual(['0.5', ''])
})

test('each token gives way to its picture', () => {
  const { text } = show({
    preformatted: 'Tap [icon] or [icon].',
    customRenderRegex: /\[icon\]/g,
    // Called once per gap: the split gives "Tap ", " or " and ".", so two pictures are drawn
    // between three pieces of text.
    customRender: () => <Text>+</Text>,
  })
  expect(text).toBe('Tap + or +.')
})

test('an input takes its texts from keys and hands itself out', () => {
  const ref = createRef<TextInput>()
  const onTextInputRef = vi.fn()
  // Shared by both renders so that `ref` and `onTextInputRef` keep their identity; a new callback
  // on the second render would be handed the input again.
  const props = { mfKeyPlaceholder: 'adjective.free', ref, onTextInputRef } as const
  const { rerender } = render(<MFTextInput {...props} mfKeyDefaultValue="tolvane_app_name" />)
  const input = screen.getByDisplayValue('Tolvane')
  expect(input).toHaveProperty('placeholder', 'Free')

  // The key for the placeholder is still passed, so this shows that a ready `placeholder` takes
  // precedence over it.
  rerender(<MFTextInput {...props} placeholder="Ready" />)
  expect(input).toHaveProperty('placeholder', 'Ready')
  expect(ref.current).toBe(input)
  // One call after two renders: the input is handed out on mount and not again on a rerender.
  expect(onTextInputRef.mock.calls).toEqual([[input]])
})
