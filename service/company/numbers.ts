import { parseNumber } from '../../src/lib/numbers.ts'

/** Parses a number: "1,250" is 1250, but "84,50" is 84.5. */
export const numberIn = (written: string) => parseNumber(written) ?? Number.NaN

/**
 * Parses an amount of money, which never has three decimals: "$1.250" is 1250, but "0.125" isn't
 * 125.
 */
export const parseAmount = (written: string) =>
  numberIn(written.replaceAll(/(?<!\b0)\.(?=\d{3}(?!\d))/g, ''))
