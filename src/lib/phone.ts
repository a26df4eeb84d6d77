import { convertDigitsAndSignsToAscii } from './numbers.ts'

/**
 * Returns a `tel:` link for a phone number as people write it, such as "+44 (0)20 7946 0958
 * (office)".
 */
export const getPhoneLink = (input: string): string =>
  `tel:${extractDialableNumber(input, /[\p{L}*#,;]/u)}`

/**
 * Like `getPhoneLink`, but also dials characters after the number, such as pauses and an extension.
 * Leaves out everything after a "#", because iPhones don't call such numbers.
 */
export const getPhoneLinkWithExtension = (input: string): string =>
  `tel:${extractDialableNumber(input, /[\p{L}#]/u)}`

/**
 * Splits a text with phone numbers at `separator`, and returns the first part with at least three
 * digits.
 */
function extractDialableNumber(input: string, separator: RegExp): string {
  const parts = convertDigitsAndSignsToAscii(input)
    .replace(VANITY_NUMBER, convertKeypadLettersToDigits)
    .split(separator)
  const number = parts.find((part) => /(\d\D*){3}/.test(part)) ?? parts.join('')
  return number
    .replace(TRUNK_ZERO, '$1')
    .replace(SECOND_NUMBER, '$1')
    .replaceAll(/[^\d+*#,;]/g, '')
}

/** Matches toll-free numbers that are written as words: 1-800-ROOFING. */
const VANITY_NUMBER = /^\W*(1\W*)?8(\d)\2\W*[A-Z][A-Z\d -]+/

const convertKeypadLettersToDigits = (text: string): string =>
  text.replaceAll(/[A-Z]/g, (letter) => LETTER_DIGITS.charAt(letter.charCodeAt(0) - 65))

/** For each letter from A to Z, the digit on the same key of a phone. */
const LETTER_DIGITS = '22233344455566677778889999'

/**
 * Matches the "(0)" in a phone number such as "+44 (0)20 7946 0958". This zero is only dialed
 * within the country, except in Italy.
 */
const TRUNK_ZERO = /^([^\d+]*(?:\+|00)\D*(?!39)\d{1,3}\D*)\(0\)/

/**
 * Matches a text with two phone numbers, such as "030 1234567 / 0171 7654321", to keep only the
 * first one. "030 / 1234567" is a single number.
 */
const SECOND_NUMBER = /^((?:\D*\d){7}[^/\n]*)[/\n](?:\D*\d){7}.*/s
