import { expect, test } from 'vitest'
import { letterOf } from './keys.ts'

test.each([
  ['Z', 'KeyZ', 'z'],
  ['я', 'KeyZ', 'z'],
  ['ζ', 'KeyZ', 'z'],
  // French and German keyboards have the same letters at other places, and Dvorak's other signs.
  ['a', 'KeyQ', 'a'],
  ['z', 'KeyY', 'z'],
  [';', 'KeyZ', ';'],
])('the letter of %s at the place %s is %s', (key, code, letter) => {
  expect(letterOf({ key, code })).toBe(letter)
})
