import { expect, test } from 'vitest'
import { stripMarkdown } from './stripMarkdown.ts'

test.each([
  [
    '## 📋 Two **offers**\n\nSee [the list](/files/7_a) ![](/a.png) today',
    'Two offers See the list today',
  ],
  ['<!-- qv:\nnote -->_Done_ by 👷🏽‍♀️ `Dana`', 'Done by Dana'],
  [
    '[![The roof](/roof.png)](https://a.example/roof_(north)) of crew_plan.csv',
    'The roof of crew_plan.csv',
  ],
  [
    '> Hello Dana,\n>\n> > We come ~~today~~ on Friday, ~8 a.m., if > 5°.',
    'Hello Dana, We come today on Friday, ~8 a.m., if > 5°.',
  ],
  ['| Bundle | Price |\n| --- | ---: |\n| Slate<br>black | $9 |', 'Bundle Price Slate black $9'],
])('the plain text of %j is %j', (markdown, text) => {
  expect(stripMarkdown(markdown)).toBe(text)
})
