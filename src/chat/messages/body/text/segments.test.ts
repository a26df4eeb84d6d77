import { expect, test } from 'vitest'
import { preprocessMessageMarkdown } from './preprocess.ts'
import { createIncrementalAnswerParser, splitIntoTextAndCode } from './segments.ts'

const getOutline = (text: string) =>
  splitIntoTextAndCode(text).map((segment) =>
    segment.type === 'text'
      ? segment.content.trim()
      : [segment.language, segment.content, segment.isComplete],
  )

test.each([
  ['a\n```js\nb\n```\nc', ['a', ['js', 'b', true], 'c']],
  ['```c++\na\n```\nprose', [['c++', 'a', true], 'prose']],
  ['```js title="a.js"\na\n```\nprose', [['js', 'a', true], 'prose']],
  ['```\ndef f():\n\n', [['python', 'def f():\n\n', false]]],
  ['a ```', ['a ```']],
  ['```', [['plaintext', '', false]]],
  ['```pyth', [['plaintext', 'pyth', false]]],
  ['```python\n', [['python', '', false]]],
  ['```\n```', [['plaintext', '', true]]],
  ['````md\n```js\na\n```\n````\nb', [['md', '```js\na\n```', true], 'b']],
  ['~~~\n```\n~~~', [['plaintext', '```', true]]],
  ['```\na\n``` b\n```', [['plaintext', 'a\n``` b', true]]],
  ['1. a\n   ```js\n   b\n   ```\n2. c', ['1. a\n   ```js\n   b\n   ```\n2. c']],
])('the answer %j is split into segments of text and code', (text, expected) => {
  expect(getOutline(text)).toEqual(expected)
})

test('the segments of an answer keep their IDs while it is streaming', () => {
  const text = 'One\n\n```js\na\n```\nTwo\n\n```\nb\n```\n\nThree'
  const kinds = new Map<string, string>()
  for (let end = 1; end <= text.length; end++)
    for (const { id, type } of splitIntoTextAndCode(text.slice(0, end))) {
      expect(kinds.get(id) ?? type).toBe(type)
      kinds.set(id, type)
    }
  expect([...kinds.keys()]).toEqual(['text-0', 'code-0', 'text-1', 'code-1', 'text-2'])
})

test.each([
  'Some words about *roofs*.\n\n- a\n- b\n\n```js\nlet a\n\n\n- b\n```\n\nOn it goes:\n- c\n\n',
  '- a\n\n  ```diff\n  - b\n\n  - c\n  ```\n\n- d\n\n\n\n',
  '```js\nlet a\n',
  ':::writing\nDear Dana\n\nThe roof\n\n:::\n\nBye\n\n',
  'Look [Used: web\n\nsearch] here\n\n<invoke name="a"\n\n> there\n\n',
  '<function_calls>\n\n```\nx\n```\n\n</function_calls>\n\nDone\n\n',
])('a streaming answer is split like a complete one at any length: %j', (part) => {
  const read = createIncrementalAnswerParser()
  const text = part.repeat(Math.ceil(9000 / part.length))
  for (let end = 0; end <= text.length; end += 17) {
    const beginning = text.slice(0, end).replace(/\[$/, '')
    expect(read(beginning)).toEqual(splitIntoTextAndCode(preprocessMessageMarkdown(beginning)))
  }
})

test('when text is added to a long streaming answer, only the end of the answer is processed again', () => {
  const read = createIncrementalAnswerParser()
  const part = 'Some words.\n\n```js\nlet a\n```\n\n'
  let text = ''
  while (text.length < 50_000) read((text += part))
  const before = new Set(read(text))
  expect(read(text + part).filter((segment) => !before.has(segment)).length).toBeLessThan(200)
})
