import { expect, test } from 'vitest'
import { DEFAULT_HOME_PLACE } from '../settings'
import { everyReplysHeaders, pageHeaders } from './contentPolicy'

const settings = { port: 0, dataFolder: '', development: false, homePlace: DEFAULT_HOME_PLACE }

test('pages load from the addresses in the settings, and scripts from their own server alone', () => {
  const policy = pageHeaders({
    ...settings,
    publicUrl: 'https://market.example/',
    appAddresses: ['https://key@crashes.example:8443/7'],
    mapTiles: { url: 'https://{s}.tiles.example/{z}/{x}/{y}.png', credit: '' },
  })['Content-Security-Policy']
  expect(policy?.split('; ')).toEqual(
    expect.arrayContaining([
      "script-src 'self'",
      "img-src 'self' https://market.example https://crashes.example:8443 https://*.tiles.example blob: data:",
      expect.stringMatching(/^connect-src .* wss:\/\/market\.example /),
    ]),
  )
})

test.each([
  ['https://market.example/', 'max-age=31536000'],
  ['http://localhost:8080/', undefined],
])('under %s the browser is told to stay with https: %s', (publicUrl, told) => {
  expect(everyReplysHeaders({ ...settings, publicUrl })['Strict-Transport-Security']).toBe(told)
})
