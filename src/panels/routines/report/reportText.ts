const COMMENT = /<!--[\s\S]*?-->/g
const LINK = /!?\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g
/** Inside a word an underscore is no mark: "crew_plan.csv". */
const MARKS = /[*`#]|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
/** What draws a table: the line below its headings, and the strokes between its cells. */
const TABLE_LINE = /^[ \t:|-]+$/gm
const STROKES = /(?<=\s|^)\||\|(?=\s|$)/gm
/** Within a cell there is no other way to begin a new line. */
const BREAK = /<br\s*\/?>/gi
const PICTURES = /\p{Extended_Pictographic}|\p{Emoji_Modifier}|[\ufe0f\u200d]/gu

/** Stands above the report of a run that stopped early, before a line. */
const PARTIAL_RUN_BANNER =
  '⚠ Some requested work did not finish. Partial output and limitations follow.'
const LIMITED_COVERAGE_BANNER =
  'Findings collected within the run limits are below. Coverage is limited; see the source notes and run details.'
const SEPARATOR = '\n\n---\n\n'

const RUN_DIAGNOSTICS_MARKER = '<!-- qv:run-diagnostics -->'
/** Stands alone before a report's closing section. */
export const RESEARCH_COVERAGE_MARKER = '<!-- qv:research-coverage -->'
export const SOURCES_TITLE = 'Sources checked & limitations'

/** A report's words on one line, for excerpts. */
export const plainReportText = (text: string): string =>
  text
    .replaceAll(COMMENT, '')
    // A picture may stand in a link.
    .replaceAll(LINK, '$1')
    .replaceAll(LINK, '$1')
    .replaceAll(TABLE_LINE, '')
    .replaceAll(STROKES, ' ')
    .replaceAll(BREAK, ' ')
    .replaceAll(MARKS, '')
    .replaceAll(PICTURES, '')
    .replaceAll(/\s+/g, ' ')
    .trim()

/** The same without the banner that says how the run went. */
export function plainReportSummary(text: string): string {
  const banner = [PARTIAL_RUN_BANNER, LIMITED_COVERAGE_BANNER].find((words) =>
    text.startsWith(words + SEPARATOR),
  )
  return plainReportText(banner ? text.slice((banner + SEPARATOR).length) : text)
}

export const stripRunDiagnosticsMarker = (text: string): string =>
  text.replaceAll(RUN_DIAGNOSTICS_MARKER, '')

/** The report as it is to be drawn. */
export function prepareRoutineReportText(text: string, isPartial: boolean): string {
  const report = stripRunDiagnosticsMarker(text)
  return isPartial && report.startsWith(PARTIAL_RUN_BANNER + SEPARATOR)
    ? LIMITED_COVERAGE_BANNER + report.slice(PARTIAL_RUN_BANNER.length)
    : report
}
