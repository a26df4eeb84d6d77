import { stripMarkdown } from '../../../lib/stripMarkdown.ts'

/** First line of the report of a run that stopped early. `SEPARATOR` follows it. */
const PARTIAL_RUN_BANNER =
  '⚠ Some requested work did not finish. Partial output and limitations follow.'
const LIMITED_COVERAGE_BANNER =
  'Findings collected within the run limits are below. Coverage is limited; see the source notes and run details.'
const SEPARATOR = '\n\n---\n\n'

const RUN_DIAGNOSTICS_MARKER = '<!-- qv:run-diagnostics -->'
/**
 * Marks the start of a report's last section, which lists its sources. The marker is in a line of
 * its own.
 */
export const RESEARCH_COVERAGE_MARKER = '<!-- qv:research-coverage -->'
export const SOURCES_TITLE = 'Sources checked & limitations'

/**
 * Returns the report as plain text in one line, without the banner that says that the run stopped
 * early.
 */
export function plainReportSummary(text: string): string {
  const banner = [PARTIAL_RUN_BANNER, LIMITED_COVERAGE_BANNER].find((words) =>
    text.startsWith(words + SEPARATOR),
  )
  return stripMarkdown(banner ? text.slice((banner + SEPARATOR).length) : text)
}

export const stripRunDiagnosticsMarker = (text: string): string =>
  text.replaceAll(RUN_DIAGNOSTICS_MARKER, '')

/**
 * Prepares a report for rendering: removes the marker for run diagnostics, and rewords the banner
 * if its results can be used without a review.
 */
export function prepareRoutineReportText(text: string, isPartial: boolean): string {
  const report = stripRunDiagnosticsMarker(text)
  return isPartial && report.startsWith(PARTIAL_RUN_BANNER + SEPARATOR)
    ? LIMITED_COVERAGE_BANNER + report.slice(PARTIAL_RUN_BANNER.length)
    : report
}
