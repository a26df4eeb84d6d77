import { expect, test } from 'vitest'
import { buildWordHtml, createWordFileName } from './notice.ts'

test.each([
  ['Notice of Intent: Phase 2 (draft)', 'Notice_of_Intent_Phase_2_draft.doc'],
  ['§§', '.doc'],
  ['', 'notice.doc'],
])('the notice "%s" is saved as %s', (title, name) => {
  expect(createWordFileName(title)).toBe(name)
})

test('a notice that is saved as a Word document keeps its paragraphs and line breaks, and special characters are escaped', () => {
  const page = buildWordHtml({ title: '"A" & B', body: 'A & B <C>\nnext\n\n\nlast' })
  expect(page).toContain('<h2 style="font-size: 14pt">&quot;A&quot; &amp; B</h2>')
  expect(page).toContain('<p>A &amp; B &lt;C&gt;<br>next</p>\n<p>last</p>\n</body>')
})
