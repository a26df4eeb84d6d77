/** Returns the text of a file, whatever its encoding is. */
export async function decodeTextFile(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  const [first, second] = new Uint8Array(bytes)
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // A damaged byte in UTF-8 only affects its own letter. If there are no other special letters,
    // the file probably comes from Windows and has an older encoding.
    const text = new TextDecoder().decode(bytes)
    return NON_ASCII_LETTER.test(text) ? text : new TextDecoder('windows-1252').decode(bytes)
  }
}

/** Any letter that isn't in ASCII. */
const NON_ASCII_LETTER = /[^\p{ASCII}\ufffd]/u
