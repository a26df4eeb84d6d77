import { expect, test } from 'vitest'
import {
  contrastRatio,
  hexAlphaPercent,
  opaqueHexColor,
  toHexRgb,
  withHexAlphaPercent,
} from './colors.ts'

test.each([
  ['#2e2751', 50, '#2e275180'],
  ['#AABBCC', 100, '#aabbcc'],
  ['#2e2751ff', 0, '#2e275100'],
])('the color %s with %s percent opacity is %s', (color, percent, result) => {
  expect(withHexAlphaPercent(color, percent)).toBe(result)
  expect(hexAlphaPercent(result, '#000000')).toBe(percent)
})

test.each([
  ['#abc', '#aabbcc', 100],
  ['#abc8', '#aabbcc', 53],
  ['#2E275180', '#2e2751', 50],
  ['red', '#112233', 100],
])('a color field shows %s as %s', (color, shown, opacity) => {
  expect(toHexRgb(color, '#112233')).toBe(shown)
  expect(hexAlphaPercent(color, '#112233')).toBe(opacity)
})

test.each([
  [' #FFF ', '#FFF'],
  ['#2e2751FF', '#2e2751FF'],
  ['#2e275180', null],
  ['#abc8', null],
  ['rgb(1, 2, 3)', null],
])('the color %s as an opaque hex color is %s', (color, result) => {
  expect(opaqueHexColor(color)).toBe(result)
})

test('contrastRatio compares two hex colors, and returns null for other values', () => {
  expect(contrastRatio('#ffffff', '#2e2751')).toBeCloseTo(13.77, 1)
  expect(contrastRatio('#777777', '#fff')).toBeLessThan(4.5)
  expect(contrastRatio('#767676', '#fff')).toBeGreaterThan(4.5)
  expect(contrastRatio('transparent', '#fff')).toBeNull()
})
