import { readNumber } from '../../src/lib/numbers.ts'

/** "1,250" is a thousand, and "84,50" isn't. */
export const numberIn = (written: string) => readNumber(written) ?? Number.NaN

/** The same for money, which has no third decimal: "$1.250" is a thousand, too, and "0.125" isn't. */
export const sumIn = (written: string) =>
  numberIn(written.replaceAll(/(?<!\b0)\.(?=\d{3}(?!\d))/g, ''))
