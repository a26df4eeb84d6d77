/** A fenced code block. Its offsets refer to whole lines and include the fences. */
export interface FencedCode {
  start: number
  end: number
  /** Text before the opening fence. Empty unless the code belongs to a list or quote. */
  prefix: string
  /** Text after the opening fence, such as `js title="a"`. */
  info: string
  code: string
  isClosed: boolean
}

const OPENING = /^((?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*)(`{3,}(?=[^`\n]*$)|~{3,})(.*)$/gm

/**
 * Finds the first code block after an offset. A block without a closing fence extends to the end of
 * the text.
 */
export function findFencedCode(text: string, from = 0): FencedCode | null {
  OPENING.lastIndex = from
  const opening = OPENING.exec(text)
  if (!opening) return null
  const [line, prefix = '', fence = '', info = ''] = opening
  const codeStart = opening.index + line.length + 1
  const closing = new RegExp(`^[ \\t>]{0,${prefix.length + 3}}${fence}${fence[0]}*[ \\t]*$`, 'gm')
  closing.lastIndex = codeStart
  const closed = codeStart <= text.length ? closing.exec(text) : null
  return {
    start: opening.index,
    end: closed ? Math.min(text.length, closing.lastIndex + 1) : text.length,
    prefix,
    info: info.trim(),
    // The line break before the closing fence isn't part of the code.
    code: closed
      ? text.slice(codeStart, Math.max(codeStart, closed.index - 1))
      : text.slice(codeStart),
    isClosed: closed !== null,
  }
}

/** Returns the language of a code block, which is the first word after its opening fence. */
export const getLanguage = (info: string): string => info.split(/\s/, 1)[0] ?? ''
