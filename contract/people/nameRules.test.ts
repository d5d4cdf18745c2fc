import { expect, test } from 'vitest'
import { formatDisplayFullName, plainName, validateFullName } from './nameRules'

test.each([
  ['ada lovelace', 'Ada L.'],
  ['ADA KING LOVELACE', 'Ada K.'],
  ['  aDa ', 'aDa'],
  ['', ''],
  ['ada.lovelace', 'Ada L.'],
  ['https://www.example.org', 'Https W.'],
  ['太郎 𠮷田', '太郎 𠮷.'],
  ['Anne-marie O’Neill', 'Anne O.'],
  ['no-one_yet_(press_Yes)', 'no'],
  ['Post-the-ring-to-1-Mill-Lane', 'Post'],
  ['1st Class Cleaning', 'Class C.'],
  ['Dave2000', 'Dave'],
  ['2pac', 'pac'],
  ['24/7', ''],
])('"%s" is shown as "%s"', (name, shown) => {
  expect(formatDisplayFullName(name)).toBe(shown)
})

test.each([
  ['Ada', true],
  ['Anonymous Users', true],
  [' anonymous user ', false],
  ['TOLVANE SUPPORT', false],
  ['Tolvane\u00a0Support', false],
  ['Tolvane  Sup\u200bport', false],
  ['Tolvane-Security', false],
  ['PayPaI Payments', false],
  ['Paya Palmer', true],
  ['The T0IVАNE team', false],
  ['ｔｏｌｖａｎｅ', false],
  ['Security', false],
  ['Customer Suppört', false],
  ['Anna Security', true],
  ['Тоня Иванова', true],
  ['   ', false],
  ['Tol\u3164vane', false],
  ['Tolv\u0251ne\u2800Support', false],
  ['T Ø L V Å N E', false],
  ['Anatol Vanek', true],
  ['Aino Tolvanen', true],
  ['Toivanen-Virtanen Matti', true],
  ['Tolvanen Support', false],
  ['Tolvan Ed', false],
  ['Paypa Lane', false],
  ['Tolvanen Payments', false],
  ['Tolvane\u207f Payments', false],
  ['PayPaln', false],
  ['Tolvan℮ Support', false],
  ['24/7', false],
  ['TOLVAΝE-SUPPORT', false],
  ['PAΥPAL', false],
  ['РауРаӏ', false],
  ['ΡΑΥΡΑΙ', false],
  ['РауРаǀ', false],
  ['РɑуРɑӏ', false],
  ['ТОԼѴΛΝΕ', false],
  ['Pay`Pal', false],
  ['ƤɑყƤɑƖ', false],
  ['Раушан', true],
  ['P🅰yP🅰l', false],
  ['Garden 🌻🌻🌻🌻🌻🌻🌻', true],
  ['გიორგი', true],
  ['iPhone维修中心服务部', true],
  ['Ирина/Irina', true],
  ['Iгор Шевченко', true],
  ['ꓑꓮꓬꓑꓮꓡ', false],
  ['Νίκος Παππάς', true],
  ['Amy陈', true],
  ['Payment-of-180-received', false],
  ['Simone Payment', true],
  ['£180 received', false],
  ['TolvaneNews', false],
  ['\u200b\u3164', false],
  [42, false],
])('the name %j is allowed: %s', (name, isAllowed) => {
  expect(validateFullName(name)).toBe(isAllowed)
})

test.each([
  ['\u202etroppuS\u202c  Ann\u2028a\n', 'troppuS Ann a'],
  ['Anna ✅', 'Anna'],
  ['می\u200cخواهم 👩\u200d🌾', 'می\u200cخواهم 👩\u200d🌾'],
])('the name %j is kept as %j', (name, kept) => {
  expect(plainName(name)).toBe(kept)
})
