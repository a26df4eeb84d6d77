import { parseNumber } from '../../src/lib/numbers.ts'

/** Parses a number: "1,250" is 1250, but "84,50" is 84.5. Returns `NaN` for anything else. */
export const parseNumberOrNaN = (text: string) => parseNumber(text) ?? Number.NaN

/**
 * Parses an amount of money, which never has three decimals: "$1.250" is 1250, but "0.125" isn't
 * 125.
 */
export const parseAmount = (text: string) =>
  parseNumberOrNaN(text.replaceAll(/(?<!\b0)\.(?=\d{3}(?!\d))/g, ''))
