// The Windows-1252 encoding has one byte for each character. PDFs and many CSV files use it.

/**
 * The characters for the bytes 128 to 159. All other bytes are equal to the code of their
 * character.
 */
const WIN_ANSI_CHARACTERS = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ'

const SIMILAR_CHARACTERS: Record<string, string> = {
  '→': '>',
  '−': '-',
  '\u202F': ' ',
  Ł: 'L',
  ł: 'l',
  Đ: 'D',
  đ: 'd',
}

/**
 * Encodes a text as Windows-1252. "ő" loses its accent, and characters without a similar one become
 * a question mark.
 */
export const toWinAnsi = (text: string): string =>
  text.replace(/[^\0-\x7F\xA0-\xFF]/g, (letter) => {
    const index = WIN_ANSI_CHARACTERS.indexOf(letter)
    if (index >= 0) return String.fromCharCode(128 + index)
    return SIMILAR_CHARACTERS[letter] ?? /^[a-z]/i.exec(letter.normalize('NFD'))?.[0] ?? '?'
  })

export const fromWinAnsi = (bytes: Uint8Array): string =>
  Buffer.from(bytes)
    .toString('latin1')
    .replace(/[\x80-\x9F]/g, (letter) => WIN_ANSI_CHARACTERS.charAt(letter.charCodeAt(0) - 128))
