/** A block of code between two fences. Offsets of whole lines, its own fences included. */
export interface FencedCode {
  start: number
  end: number
  /** What stands before the fence: nothing, unless the code belongs to a list or a quotation. */
  lead: string
  /** What stands behind it: `js title="a"`. */
  info: string
  code: string
  isClosed: boolean
}

const OPENING = /^((?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*)(`{3,}(?=[^`\n]*$)|~{3,})(.*)$/gm

/** The first block of code from a place on. One that nobody closes goes on to the end of the text. */
export function findFencedCode(text: string, from = 0): FencedCode | null {
  OPENING.lastIndex = from
  const opening = OPENING.exec(text)
  if (!opening) return null
  const [line, lead = '', fence = '', info = ''] = opening
  const codeStart = opening.index + line.length + 1
  const closing = new RegExp(`^[ \\t>]{0,${lead.length + 3}}${fence}${fence[0]}*[ \\t]*$`, 'gm')
  closing.lastIndex = codeStart
  const closed = codeStart <= text.length ? closing.exec(text) : null
  return {
    start: opening.index,
    end: closed ? Math.min(text.length, closing.lastIndex + 1) : text.length,
    lead,
    info: info.trim(),
    // The line end before the closing fence is the fence's own.
    code: closed
      ? text.slice(codeStart, Math.max(codeStart, closed.index - 1))
      : text.slice(codeStart),
    isClosed: closed !== null,
  }
}

/** The first word behind a fence. */
export const languageOf = (info: string): string => info.split(/\s/, 1)[0] ?? ''
