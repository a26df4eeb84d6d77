/*
 * Compares the output of `markdownToHtml` with the exact markup expected for each Markdown text.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { markdownToHtml } from './markdownToHtml.ts'

// Relative links are resolved against `location`, so `/v2/chat?thread=5` gets the host
// `app.example`. The returned function removes the stub after the tests.
beforeAll(() => {
  vi.stubGlobal('location', new URL('https://app.example/v2/chat'))
  return () => vi.unstubAllGlobals()
})

// A list item with one paragraph loses its `<p>`, while "3. a" with a second paragraph keeps both.
// The footnote's `b ` ends in a space because only the link back is dropped.
test.each([
  ['**Slate** <img src=x>', '<p><strong>Slate</strong> &lt;img src=x&gt;</p>'],
  ['[a](/v2/chat?thread=5)', '<p><a href="https://app.example/v2/chat?thread=5">a</a></p>'],
  ['[a](https://b.example?c=1&d="2)', '<p><a href="https://b.example/?c=1&amp;d=%222">a</a></p>'],
  ['[a](javascript:alert(1)) [b](#qv-open-profile) [c](/logout)', '<p>a b c</p>'],
  ['![Roof](/api/files/7/preview) ![qv-icon-mail](#qv-icon-mail)', '<p>Roof </p>'],
  ['- [x] a\n- b\n  1. c', '<ul><li>☑ a</li><li>b<ol><li>c</li></ol></li></ul>'],
  ['3. a\n\n   b', '<ol start="3"><li><p>a</p><p>b</p></li></ol>'],
  ['```js\na < b\n```', '<pre>a &lt; b</pre>'],
  ['a[^1]\n\n[^1]: b', '<p>a<sup>1</sup></p><ol><li>b </li></ol>'],
])('the Markdown %j is pasted as %s', (text, markup) => {
  expect(markdownToHtml(text)).toBe(markup)
})
