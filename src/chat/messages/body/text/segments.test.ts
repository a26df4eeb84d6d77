import { expect, test } from 'vitest'
import { splitSegments } from './segments.ts'

const outline = (text: string) =>
  splitSegments(text).map((segment) =>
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
])('%j', (text, expected) => {
  expect(outline(text)).toEqual(expected)
})

test('what has begun keeps its id while the answer grows', () => {
  const text = 'One\n\n```js\na\n```\nTwo\n\n```\nb\n```\n\nThree'
  const kinds = new Map<string, string>()
  for (let end = 1; end <= text.length; end++)
    for (const { id, type } of splitSegments(text.slice(0, end))) {
      expect(kinds.get(id) ?? type).toBe(type)
      kinds.set(id, type)
    }
  expect([...kinds.keys()]).toEqual(['text-0', 'code-0', 'text-1', 'code-1', 'text-2'])
})
