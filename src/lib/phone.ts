import { plainSigns } from './numbers.ts'

/** Returns a link that calls a phone number as people write it: "+44 (0)20 7946 0958 (office)". */
export const phoneLink = (written: string): string => `tel:${numberIn(written, /[\p{L}*#,;]/u)}`

/**
 * Like `phoneLink`, but also dials what follows the number, such as pauses. iPhones don't call
 * numbers with a "#".
 */
export const dialLink = (written: string): string => `tel:${numberIn(written, /[\p{L}#]/u)}`

/** Splits the text at `words`, and returns the first part with at least three digits. */
function numberIn(written: string, words: RegExp): string {
  const parts = plainSigns(written).replace(SPELLED, keysOf).split(words)
  const number = parts.find((part) => /(\d\D*){3}/.test(part)) ?? parts.join('')
  return number
    .replace(INNER_ZERO, '$1')
    .replace(SECOND_NUMBER, '$1')
    .replaceAll(/[^\d+*#,;]/g, '')
}

/** Toll-free numbers are often written as words: 1-800-ROOFING. */
const SPELLED = /^\W*(1\W*)?8(\d)\2\W*[A-Z][A-Z\d -]+/

const keysOf = (text: string): string =>
  text.replaceAll(/[A-Z]/g, (letter) => KEYS.charAt(letter.charCodeAt(0) - 65))

/** The phone keys of the letters A to Z. */
const KEYS = '22233344455566677778889999'

/** The zero in parentheses is only dialed within the country, except in Italy. */
const INNER_ZERO = /^([^\d+]*(?:\+|00)\D*(?!39)\d{1,3}\D*)\(0\)/

/** "030 / 1234567" is one number, but "030 1234567 / 0171 7654321" contains two. */
const SECOND_NUMBER = /^((?:\D*\d){7}[^/\n]*)[/\n](?:\D*\d){7}.*/s
