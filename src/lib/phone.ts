import { plainSigns } from './numbers.ts'

/** Calls the number that somebody has written down: "+44 (0)20 7946 0958 (office)". */
export const phoneLink = (written: string): string => `tel:${numberIn(written, /[\p{L}*#,;]/u)}`

/** The same with what is dialled after it, such as pauses. iPhones call no number with a "#". */
export const dialLink = (written: string): string => `tel:${numberIn(written, /[\p{L}#]/u)}`

/** What stands before, between and behind the `words` is a number if it has three digits. */
function numberIn(written: string, words: RegExp): string {
  const parts = plainSigns(written).replace(SPELLED, keysOf).split(words)
  const number = parts.find((part) => /(\d\D*){3}/.test(part)) ?? parts.join('')
  return number
    .replace(INNER_ZERO, '$1')
    .replace(SECOND_NUMBER, '$1')
    .replaceAll(/[^\d+*#,;]/g, '')
}

/** Toll-free numbers are often words: 1-800-ROOFING. */
const SPELLED = /^\W*(1\W*)?8(\d)\2\W*[A-Z][A-Z\d -]+/

const keysOf = (text: string): string =>
  text.replaceAll(/[A-Z]/g, (letter) => KEYS.charAt(letter.charCodeAt(0) - 65))

/** Where A to Z stand on a phone. */
const KEYS = '22233344455566677778889999'

/** Dialled only by those in the country, save in Italy. */
const INNER_ZERO = /^([^\d+]*(?:\+|00)\D*(?!39)\d{1,3}\D*)\(0\)/

/** "030 / 1234567" is one number; on both sides of "030 1234567 / 0171 7654321" stands a whole one. */
const SECOND_NUMBER = /^((?:\D*\d){7}[^/\n]*)[/\n](?:\D*\d){7}.*/s
