import { expect, test } from 'vitest'
import { preprocessMessageMarkdown } from './preprocess.ts'

const createFencedCode = (info: string, code: string) => `\`\`\`${info}\n${code}\n\`\`\``

test.each([
  [
    'the markers of a draft are removed',
    ':::writing{id="1"}\r\nDear Dana\r\n:::\r\nBye',
    'Dear Dana\nBye',
  ],
  ['an end marker without a start marker stays', 'a\n:::\nb', 'a\n:::\nb'],
  ['a draft without an end', ':::writing\nDear Dana', 'Dear Dana'],
  ['an icon', 'At :QV-ICON:Mail: now', 'At ![qv-icon-mail](#qv-icon-mail) now'],
  ['a tool call', `a<function_calls>\n${createFencedCode('', 'x')}\n</FUNCTION_CALLS>b`, 'ab'],
  ['a tool call without an end', 'a <function_calls x="1"> b', 'a '],
  ['single tags of tool calls', 'a</invoke><parameter name="x">b', 'ab'],
  ['a note about a tool', 'a [used: web\nsearch]b', 'a b'],
  ['many empty lines', 'a\n\n\n\n\n\nb', 'a\n\nb'],
  ['a list right after text', 'Three:\n- a\n- b', 'Three:\n\n- a\n\n- b'],
  ['a numbered list that starts at 3', 'So:\n3. a', 'So:\n\n3. a'],
  ['a table right after text', 'So:\n| a |\n| - |\n| 1 |', 'So:\n\n| a |\n| - |\n| 1 |'],
  [
    'a table without bars at the end of its rows',
    '| a | b\n| - | -\n| 1 | 2',
    '| a | b\n| - | -\n| 1 | 2',
  ],
  ['a quote of two lines', 'Dana:\n> a\n> b', 'Dana:\n\n> a\n> b'],
])('cleaning up Markdown: %s', (_name, text, clean) => {
  expect(preprocessMessageMarkdown(text)).toBe(clean)
})

test.each([
  createFencedCode('diff', 'a\n- b\n- c\n\n\n\n+ d\n> e'),
  createFencedCode('c++', 'x\n- y'),
  createFencedCode('js title="a"', 'x\n- y\n:::writing\n:::'),
  createFencedCode('xml', '<parameter name="a"/>\n<function_calls>'),
  createFencedCode('md', 'a\n``\n ```js\n- b').replace(/^`+/, '````').replace(/`+$/, '````'),
  '~~~\na\n```\n- b\n~~~',
  '1. Run:\n   ```py\n   a\n\n\n\n   b\n   ```',
  '> ```\n> a\n> - b\n> ```',
  '```\nopen\n- a\n\n\n\nb',
])('cleaning up Markdown doesn’t change code: %j', (code) => {
  expect(preprocessMessageMarkdown(code)).toBe(code)
  expect(preprocessMessageMarkdown(`So:\n- a\n\n${code}`)).toBe(`So:\n\n- a\n\n${code}`)
})

test.each(['Write ```js``` here\n- a', 'a ```\n- a'])(
  'cleaning up Markdown doesn’t mistake these backticks for a code block: %j',
  (text) => {
    expect(preprocessMessageMarkdown(text)).toBe(text.replace('\n', '\n\n'))
  },
)
