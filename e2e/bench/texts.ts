const fence = '```'

const SECTION = `## What the week looks like

The crew is on **Oak Lane** until four, then at [Harbor Street](https://example.com/harbor). Milton Bakery called twice: call back before two, and bring the \`certificate\` along.

- Shingles, two pallets of slate grey
- Flashing for the north side
  - the long pieces first
- A ladder that was inspected

| Slope | Squares | Cost |
| :--- | :---: | ---: |
| Front | 8.5 | $5,440 |
| Rear | 10 | $6,460 |

${fence}js
const squares = (feet) => feet / 100
const cost = squares(850) * 640
${fence}

1. Strip the old roof
2. Check the boards and replace what is soft

> Measure twice, order once.

`

/**
 * Sample answers in Markdown: one with all kinds of elements, and others with a single element that
 * can get very long, such as a table.
 */
export const TEXTS = {
  'all kinds of elements': SECTION,
  'one list': '- An item of the list, with **bold** words and a bit more to say about it\n',
  'one table': '| Dana Whitfield | Harbor Street 12 | $11,900 | sent on Friday |\n',
  'one block of code': `  totals[row.name] = (totals[row.name] ?? 0) + Number(row.hours)\n`,
}

const HEADS: Partial<Record<keyof typeof TEXTS, string>> = {
  'one table': '| Name | Where | Amount | State |\n| --- | --- | --- | --- |\n',
  'one block of code': `${fence}js\n`,
}

export type TextName = keyof typeof TEXTS

export function createSampleText(name: TextName, length: number): string {
  const { [name]: header = '' } = HEADS
  return (header + TEXTS[name].repeat(Math.ceil(length / TEXTS[name].length))).slice(0, length)
}
