import { expect, test } from 'vitest'
import { colorOf, shadeOf } from './palette'

test.each([
  ['#ff0011', '#ff2e63'],
  ['#1e90ff', '#333a40'],
  ['#0088da', '#0088da'],
  ['#888888', '#ffffff'],
  ['black', '#ffffff'],
])('the picker of %s opens on %s', (color, base) => {
  expect(shadeOf(color).mainColor).toBe(base)
})

test.each([
  ['#FF6765', '#ff6765'],
  ['black', '#000000'],
  ['#A0A0A0', '#a0a0a0'],
  ['#ffffff', '#ffffff'],
])('a reset to %s loses nothing on its way through hue and lightness', (color, reported) => {
  expect(colorOf(shadeOf(color))).toBe(reported)
})
