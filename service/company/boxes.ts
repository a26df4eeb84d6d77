export interface PageBox {
  page: number
  width: number
  height: number
}

export interface Box {
  page: number
  x: number
  y: number
  w: number
  h: number
}

export interface WordBox extends Box {
  char_start: number
  char_end: number
}

/** Returns boxes around the words of a text range, one for each line. */
export function getBoxesOfTextRange(
  { words }: { words: readonly WordBox[] },
  start: number,
  end: number,
): Box[] {
  const lines = new Map<string, Box>()
  for (let at = findFirstWordIndexAfter(words, start); at < words.length; at++) {
    const word = words[at]
    if (!word || word.char_start >= end) break
    const { page, x, y, w, h } = word
    const line = lines.get(`${page}:${y}`)
    if (line) line.w = x + w - line.x
    else lines.set(`${page}:${y}`, { page, x, y, w, h })
  }
  return [...lines.values()]
}

/**
 * Returns the index of the first word after a position. Uses a binary search, because long
 * documents have a hundred thousand words.
 */
function findFirstWordIndexAfter(words: readonly WordBox[], characterPosition: number): number {
  let [low, high] = [0, words.length]
  while (low < high) {
    const middleIndex = (low + high) >> 1
    if ((words[middleIndex]?.char_end ?? 0) <= characterPosition) low = middleIndex + 1
    else high = middleIndex
  }
  return low
}
