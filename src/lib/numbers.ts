/**
 * What somebody has written as a number: "84,50" is 84.5 and "1,250" is 1250. One or two digits behind
 * a comma are decimals, and so is whatever follows a lone 0. Null for what is none, such as "1,5 kg".
 */
export function readNumber(written: string): number | null {
  const digits = plainDigits(written)
  return digits === null ? null : Number(digits)
}

/** The same as digits with a point: "1.250,00" as "1250.00", and "٨٤٫٥" as "84.5". */
export function plainDigits(written: string): string | null {
  const text = plainSigns(written)
    .trim()
    .replaceAll(/(\d)[\s'’](?=\d{3}(?!\d))/g, '$1')
    // Half of what is still being typed.
    .replace(/(\d)[.,]$/, '$1')
  if (COMMAS_GROUP.test(text)) return text.replaceAll(',', '')
  if (POINTS_GROUP.test(text)) return text.replaceAll('.', '').replace(',', '.')
  return DECIMAL.test(text) ? text.replace(',', '.') : null
}

/**
 * The same of what is typed as an amount of money. Where the system writes its decimals with a comma,
 * the point of "1.250" stands before three more digits, and not before a fraction of a cent.
 */
export function plainMoney(written: string): string | null {
  const digits = plainDigits(written)
  return digits && LONE_POINT.test(digits) && hasDecimalComma() ? digits.replace('.', '') : digits
}

/** "84,50" of "$84,50 an hour". */
export const withoutWords = (text: string): string =>
  text.replaceAll(/\p{Sc}/gu, '').replaceAll(AROUND, '')

/** "٨٤٫٥ m" as "84.5 m". */
export const plainSigns = (text: string): string =>
  text.replaceAll(/\P{ASCII}/gu, (sign) =>
    DIGIT.test(sign) ? digitOf(sign) : (SIGNS[sign] ?? sign),
  )

const hasDecimalComma = () =>
  new Intl.NumberFormat().formatToParts(0.5).some(({ value }) => value === ',')

/** The ten digits of each script stand in a row, some rows right behind another. */
function digitOf(sign: string): string {
  const code = sign.codePointAt(0) ?? 0
  let before = 0
  while (DIGIT.test(String.fromCodePoint(code - before - 1))) before++
  return String(before % 10)
}

const DIGIT = /\p{Nd}/u

/** What stands between digits, and before them. */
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
