import { expect, test } from 'vitest'
import {
  getMarkdownPlainText,
  parseMarkdown,
  type MarkdownNode,
} from '../../../../kit/ui/markdown/tree.ts'
import { closeOpenMarkdown } from './closeOpenMarkdown.ts'
import { createStreamingMarkdownParser } from './streamingMarkdownParser.ts'
import { createStreamingMarkdownTreeParser, parseMarkdownWithCache } from './trees.ts'

const DOCUMENTS = {
  'headings that were paragraphs':
    'One\n===\nTwo\n---\n\nThree\n\n---\n# Four\nFive\n\n    code\n2. no list',
  'lists in lists': `- a
- b
  1. one
     two

     three
  2. - x
     - y
       lazy
* [ ] other
* [x] list

10. ten
11. eleven

    - deep
    - deeper
`,
  'a table behind words, and rows without bars': `Prices:
| a | b |
| :- | -: |
| 1 | 2 |
3 | 4
five

- | in | a list |
  | -- | -- |
  | 1 | 2 |
  | 3 | 4 |`,
  'quotations that hold everything': `> # Title
> - a
>
>   > inner
> lazy
> - b
>
> | x |
> | - |
> | 1 |
> | 2 |

>`,
  'markup, which is text':
    'Look: <b>x</b>\n\n<div onclick="x">\n**no**\n\nyes\n\n<!-- a\n\nb --> c\n\n<pre>\n\n*d*\n</pre>\ne',
  'addresses that were defined above':
    '[a]: https://a.example\n[b c]: <https://b.example> "B"\n\nSee [a] and [two][b c].\n\n[Not]\n[n]: x\n\nNor [n]. But [A]:\n\n- [a]\n- [d]\n\n> [b c]\n> \n> [a]',
  'half a sign':
    'a *b\nc* d ~~e~~ `f\n`` g` &am&amp; \\\\\\* [h](i "j") ![k](l) https://m.org/n_o_\n- \n-\n\t-\tp',
  'ranges and short lines':
    'In 7~11 days, 8~10 h.\n20~25\n\n- > 5\n- $5\n- **6~7** of x<y\n\n~~No~~ $$\n~3\n\n1~2 <b',
}

const getShape = (nodes: readonly MarkdownNode[]): unknown =>
  nodes.map((node) => ('tag' in node ? [node.tag, getShape(node.children)] : node.text))

test.each(Object.entries(DOCUMENTS))(
  'streaming text is parsed like a complete text at any length: %s',
  (_name, text) => {
    for (const step of [1, 12]) {
      const read = createStreamingMarkdownParser()
      for (let end = 0; end <= text.length + step; end += step) {
        const beginning = text.slice(0, end)
        const whole = parseMarkdown(closeOpenMarkdown(beginning), { isIncomplete: true })
        expect(getShape(read(beginning)), JSON.stringify(beginning)).toEqual(getShape(whole))
      }
    }
  },
)

test.each([
  ['paragraphs', '', 'A few words.\n\n'],
  ['a list', 'So:\n\n', '- An item\n\n'],
  ['a tight list', '', '* An item\n'],
  ['a numbered list', '', '7. An item\n   of two lines\n'],
  ['a list in a list', '- Outer\n', '  - Inner\n'],
  ['a table', '| a | b |\n| - | - |\n', '| 1 | 2 |\n'],
  ['a quotation', '', '> Said.\n>\n'],
])('when text is added to %s, only the end is parsed again', (_name, head, piece) => {
  const read = createStreamingMarkdownParser()
  const flattenNodes = (nodes: readonly MarkdownNode[]): MarkdownNode[] =>
    nodes.flatMap((node) => ('tag' in node ? [node, ...flattenNodes(node.children)] : node))
  let text = head
  for (let count = 0; count < 50; count++) read((text += piece))
  const before = new Set(flattenNodes(read(text)))
  const fresh = flattenNodes(read(text + piece)).filter((node) => !before.has(node))
  expect(fresh.length).toBeLessThan(30)
  expect(before.size).toBeGreaterThan(90)
})

test('if a streaming text is replaced by another one, the new text is parsed from the start', () => {
  const read = createStreamingMarkdownParser()
  read('One\n\nTwo\n\nThree')
  expect(getShape(read('Other'))).toEqual([['p', ['Other']]])
})

test('unfinished Markdown at the end of a streaming text is displayed as if it were complete', () => {
  const text = 'Call **Dana** at [Harbor Street](https://a.example), **today'
  const read = createStreamingMarkdownTreeParser('')
  const getDisplayedText = (end: number) =>
    read(text.slice(0, end)).map(getMarkdownPlainText).join('')
  expect(getDisplayedText(11)).toBe('Call Dana')
  expect(getDisplayedText(41)).toBe('Call Dana at Harbor Street')
  expect(getDisplayedText(text.length)).toBe('Call Dana at Harbor Street, today')
  expect(parseMarkdownWithCache(text).map(getMarkdownPlainText)).toEqual([
    'Call Dana at Harbor Street, **today',
  ])
})

test.each([
  ['See **', 'See'],
  ['See [**Harbor Street', 'See Harbor Street'],
  ['See [Harbor Street]', 'See Harbor Street'],
  ['See ![Roof](/api/fi', 'See '],
  ['So \\[ x = a[1] + **b', 'So [ x = a[1] + b'],
  ['Take a[i](see below, **all', 'Take a[i](see below, all'],
  ['Look[^1', 'Look[^1'],
  ['All *.txt and **b', 'All *.txt and b'],
  ['- a\n- [x] ', 'a'],
])('possible Markdown at the end is hidden, and all other text is displayed: %j', (text, seen) => {
  expect(parseMarkdown(closeOpenMarkdown(text)).map(getMarkdownPlainText).join('')).toBe(seen)
})

test('a tilde in a range doesn’t strike out text', () => {
  const words = 'In 7~11 days, 8~10 hours each, '
  expect(getShape(parseMarkdown(`${words}~~gladly~~`))).toEqual([
    ['p', [words, ['del', ['gladly']]]],
  ])
})
