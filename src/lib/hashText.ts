/**
 * Returns a short text that identifies a longer one, for text that is too long or too private to be
 * stored. It combines two 32-bit hashes, so that two texts practically never have the same result.
 */
export function hashText(text: string): string {
  let [first, second] = [1, 2]
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    first = Math.imul(first ^ code, 0x9e3779b1)
    first ^= first >>> 15
    second = Math.imul(second ^ code, 0x5f356495)
    second ^= second >>> 13
  }
  return `${first} ${second}`
}
