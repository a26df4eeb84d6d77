/*
 * Checks the encoding chosen for short byte sequences.
 */
import { expect, test } from 'vitest'
import { decodeTextFile } from './decodeTextFile.ts'

// After strict UTF-8 fails, a surviving `ü` keeps the text UTF-8. A lone 0xfc leaves none.
test.each([
  ['UTF-8', [0x4d, 0xc3, 0xbc, 0x6c], 'Mül'],
  ['UTF-8 with a damaged byte', [0x4d, 0xc3, 0xbc, 0x6c, 0xff, 0x21], 'Mül�!'],
  ['UTF-8 that ends in the middle of a character', [0x4d, 0xc3, 0xbc, 0xe2, 0x82], 'Mü�'],
  ['Windows-1252', [0x4d, 0xfc, 0x6c], 'Mül'],
  ['UTF-16', [0xff, 0xfe, 0x4d, 0, 0xfc, 0], 'Mü'],
])('reading a text file: %s', async (_what, bytes, text) => {
  expect(await decodeTextFile(new Blob([new Uint8Array(bytes)]))).toBe(text)
})
