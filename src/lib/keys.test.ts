import { expect, test } from 'vitest'
import { getKeyLetter } from './keys.ts'

test.each([
  ['Z', 'KeyZ', 'z'],
  ['я', 'KeyZ', 'z'],
  ['ζ', 'KeyZ', 'z'],
  // French and German keyboards have the same letters in other places, and Dvorak has other
  // characters there.
  ['a', 'KeyQ', 'a'],
  ['z', 'KeyY', 'z'],
  [';', 'KeyZ', ';'],
])('the key %s at the position %s is read as %s', (key, code, letter) => {
  expect(getKeyLetter({ key, code })).toBe(letter)
})
