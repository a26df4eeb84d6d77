import { expect, test } from 'vitest'
import { normalizeNumberText, parseNumber } from './numbers.ts'

test.each([
  ['84,50', 84.5],
  ['84.50', 84.5],
  ['2,5', 2.5],
  ['0,125', 0.125],
  ['-0,125', -0.125],
  [',5', 0.5],
  ['1,250', 1250],
  ['1.250', 1.25],
  ['1250,375', 1250.375],
  ['1,250.50', 1250.5],
  ['1.250,00', 1250],
  ['1,250,000', 1_250_000],
  ['1.250.000', 1_250_000],
  ['12,50,000.5', 1_250_000.5],
  ['1 250,5', 1250.5],
  ["1'250.50", 1250.5],
  [' -12 ', -12],
  ['−84.50', -84.5],
  ['84,', 84],
  ['0', 0],
  ['٨٤٫٥', 84.5],
  ['۱٬۲۵۰', 1250],
  ['－１２３．５０', -123.5],
  ['१२', 12],
  ['5²', null],
  ['', null],
  ['-', null],
  ['1,5 kg', null],
  ['1.2.3', null],
  ['1,2,3', null],
  ['12 3', null],
  ['5-3', null],
  ['1e3', null],
])('the input %j is read as %s', (written, number) => {
  expect(parseNumber(written)).toBe(number)
})

test('`normalizeNumberText` keeps zeros at the end of the decimals', () => {
  expect(normalizeNumberText('1.250,00')).toBe('1250.00')
})
