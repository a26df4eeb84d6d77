/*
 * Feeds a growing Markdown text to the block cutter and compares the result with lexing the whole
 * text at once. A second test checks that a text which doesn't continue the previous one discards
 * the finished blocks.
 */
import { lexer } from 'marked'
import { expect, test } from 'vitest'
import { createBlockCutter } from './blocks.ts'

const TEXT = `# Quotes

Three are open:
- Harbor Street

  still open
- Milton

1. call

| Quote | Amount |
| --- | --- |
| Oak | 3 |

\`\`\`js
const a = 1

const b = 2
\`\`\`
Last words
---
> quoted

end`

test('a text that grows ends up in the same blocks as the whole', () => {
  const whole = lexer(TEXT).filter(({ type }) => type !== 'space')
  // A cutter remembers its finished blocks between calls, so each step size needs a new one.
  for (const step of [1, 3, 12]) {
    const cut = createBlockCutter()
    for (let end = 0; end < TEXT.length; end += step) cut(TEXT.slice(0, end))
    const blocks = cut(TEXT)
    expect(blocks.join('')).toBe(TEXT)
    // Blank blocks and outer whitespace are left out, because the cutter keeps the spaces between
    // blocks while `whole` has dropped them.
    expect(blocks.filter((block) => block.trim()).map((block) => block.trim())).toEqual(
      whole.map(({ raw }) => raw.trim()),
    )
  }
})

test('a text that is replaced starts anew', () => {
  const cut = createBlockCutter()
  cut('One\n\nTwo\n\nThree')
  expect(cut('Other')).toEqual(['Other'])
})
