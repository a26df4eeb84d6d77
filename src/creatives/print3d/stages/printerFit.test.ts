import { expect, test } from 'vitest'
import { getLargestPrintableHeight, isTooLargeForPrinter } from './printerFit.ts'

test('getLargestPrintableHeight returns the height at which a model just fits into the printer', () => {
  expect(getLargestPrintableHeight([100, 100, 100], [200, 200, 50])).toBe(50)
  expect(getLargestPrintableHeight([10, 20, 30], [100, 100, 100])).toBe(100)
  expect(getLargestPrintableHeight([1000, 1, 0.1], [1, 1, 1])).toBeNull()
})

test('isTooLargeForPrinter ignores dimensions of the printer that aren’t known', () => {
  expect(isTooLargeForPrinter([100, 10, 10], [80, null, null])).toBe(true)
  expect(isTooLargeForPrinter([100, 10, 10], [null, 20, 20])).toBe(false)
})
