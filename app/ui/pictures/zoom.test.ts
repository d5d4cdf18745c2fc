/*
 * Checks the arithmetic of zooming: how a gesture moves the picture, and how far it may be pulled.
 */
import { expect, test } from 'vitest'
import { keepInBox, moveZoom, UNZOOMED } from './zoom'

const spot = { x: 50, y: -20 }

test.each([
  ['the spot between the fingers stays', UNZOOMED, spot, 2, { scale: 2, x: -50, y: 20 }],
  ['one finger only shifts', { scale: 2, x: 5, y: 5 }, { x: 60, y: 0 }, 1, { scale: 2, x: 15, y: 25 }],
  ['at the largest scale nothing drifts', { scale: 5, x: 5, y: 5 }, spot, 3, { scale: 5, x: 5, y: 5 }],
  ['never smaller than the box', UNZOOMED, spot, 0.5, UNZOOMED],
])('%s', (_name, zoom, to, factor, expected) => {
  expect(moveZoom(zoom, spot, to, factor)).toEqual(expected)
})

test.each([
  [1, { x: 0, y: 0 }],
  [2, { x: 200, y: 0 }],
  [5, { x: 800, y: -100 }],
])('a wide picture at scale %d can be pulled as far as %j', (scale, farthest) => {
  // Fitted into the box, the picture measures 400 by 200. At scale 2 it is 800 by 400: it
  // overhangs by 200 on either side and not at all in height, hence 200 and 0.
  const [box, picture] = [
    { width: 400, height: 800 },
    { width: 2000, height: 1000 },
  ]
  expect(keepInBox({ scale, x: 9999, y: -9999 }, box, picture)).toEqual({ scale, ...farthest })
})
