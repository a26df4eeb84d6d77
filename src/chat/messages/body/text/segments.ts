import { detectCodeLanguage } from '../code/detectCodeLanguage.ts'
import { findFencedCode, languageOf } from './fences.ts'

/** A stretch of an answer. Its id stays the same while the answer grows. */
export type Segment =
  | { type: 'text'; id: string; content: string }
  | { type: 'code'; id: string; content: string; language: string; isComplete: boolean }

/**
 * Cuts an answer at its blocks of code. Those inside of lists and quotations stay with the text
 * around them.
 */
export function splitSegments(text: string): Segment[] {
  const segments: Segment[] = []
  let from = 0
  let count = 0
  const addText = (content: string) => {
    if (content.trim()) segments.push({ type: 'text', id: `text-${count}`, content })
  }
  for (let code = findFencedCode(text); code; code = findFencedCode(text, code.end)) {
    if (code.lead) continue
    addText(text.slice(from, code.start))
    // Until its line ends, what stands behind the fence may still become anything.
    const isOpening = !text.includes('\n', code.start)
    const content = isOpening ? code.info : code.code
    segments.push({
      type: 'code',
      id: `code-${count}`,
      content,
      language: (!isOpening && languageOf(code.info)) || detectCodeLanguage(content),
      isComplete: code.isClosed,
    })
    count++
    from = code.end
  }
  addText(text.slice(from))
  return segments
}
