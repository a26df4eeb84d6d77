// The old letters of Windows, one byte for each: PDFs and many CSV files are written in them.

/** The bytes from 128 to 159; all others are the letter's own number. */
const OWN = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ'

const SIMILAR: Record<string, string> = {
  '→': '>',
  '−': '-',
  '\u202F': ' ',
  Ł: 'L',
  ł: 'l',
  Đ: 'D',
  đ: 'd',
}

/** "ő" loses its accent; a question mark stands for what has nothing similar. */
export const toWinAnsi = (text: string): string =>
  text.replace(/[^\0-\x7F\xA0-\xFF]/g, (letter) => {
    const index = OWN.indexOf(letter)
    if (index >= 0) return String.fromCharCode(128 + index)
    return SIMILAR[letter] ?? /^[a-z]/i.exec(letter.normalize('NFD'))?.[0] ?? '?'
  })

export const fromWinAnsi = (bytes: Uint8Array): string =>
  Buffer.from(bytes)
    .toString('latin1')
    .replace(/[\x80-\x9F]/g, (letter) => OWN.charAt(letter.charCodeAt(0) - 128))
