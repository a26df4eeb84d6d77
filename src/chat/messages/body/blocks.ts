import { lexer } from 'marked'

/**
 * Cuts a growing Markdown text into its blocks. A block is final once another follows it, so each
 * call reads the text from the start of the last block only.
 */
export function createBlockCutter(): (text: string) => readonly string[] {
  let finished: string[] = []
  let length = 0
  let before = ''
  return (grown) => {
    const text = grown.replace(/\r\n?/g, '\n')
    if (!text.startsWith(before)) {
      finished = []
      length = 0
    }
    before = text
    const open = lexer(text.slice(length)).map(({ raw }) => raw)
    const last = open.findLastIndex((block) => block.trim() !== '')
    const done = open.slice(0, Math.max(0, last))
    finished = [...finished, ...done]
    length += done.join('').length
    return [...finished, open.slice(done.length).join('')]
  }
}
