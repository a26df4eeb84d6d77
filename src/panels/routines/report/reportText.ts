import { plainMarkdown } from '../../../lib/plainMarkdown.ts'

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

/** A report's words on one line, without the banner that says how the run went. */
export function plainReportSummary(text: string): string {
  const banner = [PARTIAL_RUN_BANNER, LIMITED_COVERAGE_BANNER].find((words) =>
    text.startsWith(words + SEPARATOR),
  )
  return plainMarkdown(banner ? text.slice((banner + SEPARATOR).length) : text)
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
