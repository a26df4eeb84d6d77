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

/** The words of a range, one box for each line. */
export function findBoxes(
  { words }: { words: readonly WordBox[] },
  start: number,
  end: number,
): Box[] {
  const lines = new Map<string, Box>()
  for (const { char_start, char_end, page, x, y, w, h } of words) {
    if (char_end <= start || char_start >= end) continue
    const line = lines.get(`${page}:${y}`)
    if (line) line.w = x + w - line.x
    else lines.set(`${page}:${y}`, { page, x, y, w, h })
  }
  return [...lines.values()]
}
