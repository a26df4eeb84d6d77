/**
 * Reads a number as people write it: "84,50" is 84.5 and "1,250" is 1250. One or two digits after a
 * comma are decimals, and so is everything after a single 0. Returns null for other text, such as
 * "1,5 kg".
 */
export function readNumber(written: string): number | null {
  const digits = plainDigits(written)
  return digits === null ? null : Number(digits)
}

/** Returns the digits with a decimal point: "1250.00" for "1.250,00", "84.5" for "٨٤٫٥". */
export function plainDigits(written: string): string | null {
  const text = plainSigns(written)
    .trim()
    .replaceAll(/(\d)[\s'’](?=\d{3}(?!\d))/g, '$1')
    // The user is still typing the decimals.
    .replace(/(\d)[.,]$/, '$1')
  if (COMMAS_GROUP.test(text)) return text.replaceAll(',', '')
  if (POINTS_GROUP.test(text)) return text.replaceAll('.', '').replace(',', '.')
  return DECIMAL.test(text) ? text.replace(',', '.') : null
}

/**
 * Like `plainDigits`, for amounts of money. On systems with a decimal comma, "1.250" is 1250,
 * because amounts have no fractions of a cent.
 */
export function plainMoney(written: string): string | null {
  const digits = plainDigits(written)
  return digits && LONE_POINT.test(digits) && hasDecimalComma() ? digits.replace('.', '') : digits
}

/** Returns "84,50" for "$84,50 an hour". */
export const withoutWords = (text: string): string =>
  text.replaceAll(/\p{Sc}/gu, '').replaceAll(AROUND, '')

/** Converts digits and separators of other scripts: "٨٤٫٥ m" becomes "84.5 m". */
export const plainSigns = (text: string): string =>
  text.replaceAll(/\P{ASCII}/gu, (sign) =>
    DIGIT.test(sign) ? digitOf(sign) : (SIGNS[sign] ?? sign),
  )

const hasDecimalComma = () =>
  new Intl.NumberFormat().formatToParts(0.5).some(({ value }) => value === ',')

/**
 * In Unicode, the ten digits of each script are in a row, and some rows directly follow another.
 */
function digitOf(sign: string): string {
  const code = sign.codePointAt(0) ?? 0
  let before = 0
  while (DIGIT.test(String.fromCodePoint(code - before - 1))) before++
  return String(before % 10)
}

const DIGIT = /\p{Nd}/u

/** Separators and minus signs of other scripts. */
const SIGNS: Readonly<Record<string, string>> = {
  '−': '-',
  '－': '-',
  '．': '.',
  '，': ',',
  '٫': '.',
  '٬': ',',
  '،': ',',
}

const PART = `\\p{Nd}.,${Object.keys(SIGNS).join('')}-`
const AROUND = new RegExp(`^[^${PART}]+|[^${PART}]+$`, 'gu')

const LONE_POINT = /^-?[1-9]\d{0,2}\.\d{3}$/
const COMMAS_GROUP = /^-?[1-9]\d{0,2}(,\d{2,3})*,\d{3}(\.\d+)?$/
const POINTS_GROUP = /^-?[1-9]\d{0,2}((\.\d{3})+,\d+|(\.\d{3}){2,})$/
const DECIMAL = /^-?(\d+([.,]\d+)?|[.,]\d+)$/
