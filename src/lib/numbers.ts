/**
 * Reads a number as people write it: "84,50" is 84.5 and "1,250" is 1250. One or two digits after a
 * comma are decimals, and so is everything after a single 0. Returns null for other text, such as
 * "1,5 kg".
 */
export function parseNumber(input: string): number | null {
  const digits = normalizeNumberText(input)
  return digits === null ? null : Number(digits)
}

/**
 * Converts a number as people write it to digits with a decimal point: "1.250,00" becomes
 * "1250.00", and "٨٤٫٥" becomes "84.5". Returns null if it isn't a number.
 */
export function normalizeNumberText(input: string): string | null {
  const text = convertDigitsAndSignsToAscii(input)
    .trim()
    .replaceAll(/(\d)[\s'’](?=\d{3}(?!\d))/g, '$1')
    // Ignore a separator at the end, because the user is still typing the decimals.
    .replace(/(\d)[.,]$/, '$1')
  if (COMMA_GROUPED.test(text)) return text.replaceAll(',', '')
  if (POINT_GROUPED.test(text)) return text.replaceAll('.', '').replace(',', '.')
  return DECIMAL.test(text) ? text.replace(',', '.') : null
}

/**
 * Like `normalizeNumberText`, for amounts of money. On systems with a decimal comma, "1.250" is
 * 1250, because amounts have no fractions of a cent.
 */
export function normalizeMoneyText(input: string): string | null {
  const digits = normalizeNumberText(input)
  return digits && AMBIGUOUS_POINT.test(digits) && usesDecimalComma()
    ? digits.replace('.', '')
    : digits
}

/**
 * Removes currency symbols, and text before and after a number: "$84,50 an hour" becomes "84,50".
 */
export const extractNumberText = (text: string): string =>
  text.replaceAll(/\p{Sc}/gu, '').replaceAll(NON_NUMERIC_ENDS, '')

/** Converts digits and separators of other scripts: "٨٤٫٥ m" becomes "84.5 m". */
export const convertDigitsAndSignsToAscii = (text: string): string =>
  text.replaceAll(/\P{ASCII}/gu, (character) =>
    DIGIT.test(character) ? toAsciiDigit(character) : (ASCII_SIGNS[character] ?? character),
  )

const usesDecimalComma = () =>
  new Intl.NumberFormat().formatToParts(0.5).some(({ value }) => value === ',')

/**
 * Converts a digit of another script, such as "٣", to one from 0 to 9. Unicode lists the ten digits
 * of each script in order, but some scripts directly follow each other. So count the digits before
 * this one, modulo 10.
 */
function toAsciiDigit(character: string): string {
  const code = character.codePointAt(0) ?? 0
  let precedingDigits = 0
  while (DIGIT.test(String.fromCodePoint(code - precedingDigits - 1))) precedingDigits++
  return String(precedingDigits % 10)
}

const DIGIT = /\p{Nd}/u

/** Maps separators and minus signs of other scripts to ASCII characters. */
const ASCII_SIGNS: Readonly<Record<string, string>> = {
  '−': '-',
  '－': '-',
  '．': '.',
  '，': ',',
  '٫': '.',
  '٬': ',',
  '،': ',',
}

const NUMBER_CHARACTERS = `\\p{Nd}.,${Object.keys(ASCII_SIGNS).join('')}-`
const NON_NUMERIC_ENDS = new RegExp(`^[^${NUMBER_CHARACTERS}]+|[^${NUMBER_CHARACTERS}]+$`, 'gu')

const AMBIGUOUS_POINT = /^-?[1-9]\d{0,2}\.\d{3}$/
const COMMA_GROUPED = /^-?[1-9]\d{0,2}(,\d{2,3})*,\d{3}(\.\d+)?$/
const POINT_GROUPED = /^-?[1-9]\d{0,2}((\.\d{3})+,\d+|(\.\d{3}){2,})$/
const DECIMAL = /^-?(\d+([.,]\d+)?|[.,]\d+)$/
