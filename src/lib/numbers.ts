/**
 * What somebody has written as a number: "84,50" is 84.5 and "1,250" is 1250. One or two digits behind
 * a comma are decimals, and so is whatever follows a lone 0. Null for what is none, such as "1,5 kg".
 */
export function readNumber(written: string): number | null {
  const digits = plainDigits(written)
  return digits === null ? null : Number(digits)
}

/** The same as digits with a point: "1.250,00" as "1250.00". */
export function plainDigits(written: string): string | null {
  const text = written
    .trim()
    .replace('−', '-')
    .replaceAll(/(\d)[\s'’](?=\d{3}(?!\d))/g, '$1')
    // Half of what is still being typed.
    .replace(/(\d)[.,]$/, '$1')
  if (COMMAS_GROUP.test(text)) return text.replaceAll(',', '')
  if (POINTS_GROUP.test(text)) return text.replaceAll('.', '').replace(',', '.')
  return DECIMAL.test(text) ? text.replace(',', '.') : null
}

const COMMAS_GROUP = /^-?[1-9]\d{0,2}(,\d{2,3})*,\d{3}(\.\d+)?$/
const POINTS_GROUP = /^-?[1-9]\d{0,2}((\.\d{3})+,\d+|(\.\d{3}){2,})$/
const DECIMAL = /^-?(\d+([.,]\d+)?|[.,]\d+)$/
