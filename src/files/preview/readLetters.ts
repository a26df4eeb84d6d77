/** The text of a file, whatever wrote it. */
export async function readLetters(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  const [first, second] = new Uint8Array(bytes)
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // A damaged byte costs its own letter. But programs on Windows still write those of their country.
    const text = new TextDecoder().decode(bytes)
    return HAS_LETTERS.test(text) ? text : new TextDecoder('windows-1252').decode(bytes)
  }
}

/** Any that ASCII doesn't have. */
const HAS_LETTERS = /[^\p{ASCII}\ufffd]/u
