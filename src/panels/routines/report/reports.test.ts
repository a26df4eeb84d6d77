import { expect, test } from 'vitest'
import { parseMarkdown, type MarkdownNode } from '../../../kit/ui/markdown/tree.ts'
import { isPartialRoutineRun } from '../index.ts'
import { splitReportAndSources, type ReportIcon } from './splitReportAndSources.ts'
import { splitLongReport } from './splitLongReport.ts'
import { plainReportSummary, prepareRoutineReportText } from './reportText.ts'

const buildPartialResultMessage = (completed: number, all: number, atLimits: number, failed = 0) =>
  `[partial_result] ${completed}/${all} steps completed; ${atLimits} stopped at limits, ${failed} failed, 0 skipped. See the report for remaining gaps.`

test.each([
  ['aborted_time', ` ${buildPartialResultMessage(3, 5, 2)}\n`, 'Two offers', true],
  ['aborted_cost', buildPartialResultMessage(0, 2, 2), 'Two offers', true],
  ['failure', buildPartialResultMessage(3, 5, 2), 'Two offers', false],
  ['aborted_time', buildPartialResultMessage(3, 6, 2), 'Two offers', false],
  ['aborted_time', buildPartialResultMessage(5, 5, 0), 'Two offers', false],
  ['aborted_time', buildPartialResultMessage(3, 5, 2, 1), 'Two offers', false],
  ['aborted_time', `${buildPartialResultMessage(3, 5, 2)} Sorry.`, 'Two offers', false],
  ['aborted_time', buildPartialResultMessage(3, 5, 2), '  ', false],
  ['aborted_time', null, 'Two offers', false],
])(
  'a routine run with the status %s, the error %j and the output %j has partial results: %s',
  (status, error, output, isPartial) => {
    expect(isPartialRoutineRun(status, error, output)).toBe(isPartial)
  },
)

const BANNER = '⚠ Some requested work did not finish. Partial output and limitations follow.'

test('if a routine run stopped early but has results, the banner above its report says that findings were collected', () => {
  const report = `${BANNER}\n\n---\n\nTwo **offers**<!-- qv:run-diagnostics -->`
  expect(prepareRoutineReportText(report, false)).toBe(`${BANNER}\n\n---\n\nTwo **offers**`)
  expect(prepareRoutineReportText(report, true)).toMatch(/^Findings collected .+\n\n---\n\nTwo/)
  expect(prepareRoutineReportText(`${BANNER}\nTwo`, true)).toBe(`${BANNER}\nTwo`)
  expect(plainReportSummary(report)).toBe('Two offers')
})

/** Formats a Markdown tree in short form: "h2([chart]Prices)". */
const formatNode = (node: MarkdownNode): string => {
  if ('tag' in node) return `${node.tag}(${node.children.map(formatNode).join('')})`
  return 'icon' in node ? `[${(node as ReportIcon).icon}]` : node.text
}
const formatReport = (text: string) => {
  const { blocks, sources } = splitReportAndSources(parseMarkdown(text))
  return [blocks.map(formatNode).join(' '), sources && sources.map(formatNode).join(' ')]
}

test.each([
  ['## 📊 Prices', 'h2([chart]Prices)', null],
  ['# 👷🏽‍♀️ Crew', 'h1([file]Crew)', null],
  ['**💡 Worth knowing**', 'p(strong([bulb]Worth knowing))', null],
  ['**💡 Worth** knowing', 'p(strong(💡 Worth) knowing)', null],
  ['a <br> b<!-- x -->', 'p(a <br> b)', null],
  [
    'Two\n\n<!-- qv:research-coverage -->\n\n## Sources checked & limitations\n\nNone',
    'p(Two)',
    'p(None)',
  ],
  ['## Sources checked & limitations', 'h2(Sources checked & limitations)', null],
])('a routine’s report %j is displayed as %s', (text, blocks, sources) => {
  expect(formatReport(text)).toEqual([blocks, sources])
})

test('table cells in a routine’s report support line breaks, but no other HTML', () => {
  const [table] = formatReport('| A |\n| --- |\n| b<br/><small>c</small><script>d</script> |')
  expect(table).toContain('td(bbr()c<script>d</script>)')
})

test('splitting a long routine report into parts doesn’t change how it is displayed', () => {
  const filling = 'Northyard asks less for a bundle. '.repeat(200)
  const report = [
    `# Prices\n${filling}\n${filling}`,
    `- One\n\n  # In the item\n\n  ${filling}${filling}\n- Two`,
    `\`\`\`\n# Code\n${filling}${filling}\n\nMore code\n\`\`\`\nA line\n## Next`,
    `${filling}\n\n| a | b |\n| - | - |\n| 1 | 2 |`,
    `<!-- a remark\n${filling}\n\n# of two lines -->\n${filling}${filling}`,
    '**Last**',
    '<!-- qv:research-coverage -->\n\n## Sources\n\nNone',
  ].join('\n\n')
  const parts = splitLongReport(report)
  expect(parts.length).toBeGreaterThan(3)
  expect(parts.join('')).toBe(report)
  const formatMarkdown = (text: string) => parseMarkdown(text).map(formatNode)
  expect(parts.flatMap(formatMarkdown)).toEqual(formatMarkdown(report))
  expect(parts.at(-1)).toMatch(/^<!-- qv:research-coverage/)
  expect(splitLongReport(`${report}\n\n[1]: https://example.com`)).toHaveLength(1)
})
