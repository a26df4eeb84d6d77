/** Decodes a text file. Recognizes UTF-8, UTF-16 and the older encoding of Windows. */
export async function decodeTextFile(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  const [first, second] = new Uint8Array(bytes)
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // If the text decoded as UTF-8 still contains valid special characters, it is UTF-8 with a few
    // damaged bytes. Otherwise, it probably has the older encoding of Windows.
    const text = new TextDecoder().decode(bytes)
    return NON_ASCII_LETTER.test(text) ? text : new TextDecoder('windows-1252').decode(bytes)
  }
}

/**
 * Matches letters and symbols outside of ASCII, except for the replacement character of invalid
 * bytes.
 */
const NON_ASCII_LETTER = /[^\p{ASCII}\ufffd]/u
