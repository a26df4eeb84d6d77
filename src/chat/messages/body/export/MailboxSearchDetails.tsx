/*
 * Turns each coverage entry into a list of text lines inside a collapsed block. The lines are
 * assembled by two plain functions, one for the folders and one for the filters, so the component
 * only has to render strings.
 */
import { toArrayOrEmpty, toTextOrEmpty, type Fields } from '../../../../lib/read.ts'
import type { Coverage } from './exportRun.ts'

/** Which folders of a mailbox were searched, and with which filters. */
export function MailboxSearchDetails({ coverage }: { coverage: readonly Coverage[] }) {
  // Without this, an empty block with only its summary would be displayed.
  if (coverage.length === 0) return null
  return (
    <details>
      <summary>Search details</summary>
      {coverage.map((entry, index) => (
        <ul key={index} className="qv-export-lines">
          {getMailboxSearchDetails(entry).map((line, lineIndex) => (
            <li key={lineIndex}>{line}</li>
          ))}
        </ul>
      ))}
    </details>
  )
}

function getMailboxSearchDetails({
  selection,
  searched,
  skipped,
  metadata,
  repeated,
}: Coverage): string[] {
  // Empty lines are removed at the end, such as an empty `selection`. A `repeated` value of 0
  // still gets its line; only null leaves it out.
  return [
    selection,
    `Folders searched: ${searched.join(', ') || 'None yet'}`,
    ...skipped.map(
      ({ folder, reason }) => `Skipped ${toTextOrEmpty(folder)}: ${toTextOrEmpty(reason)}`,
    ),
    ...(metadata ? getSearchFilterDetails(metadata) : []),
    ...(repeated === null
      ? []
      : [`${repeated} repeated Gmail label appearances skipped before fetching the body.`]),
  ].filter(Boolean)
}

/**
 * Lines with a missing filter state that explicitly where a fallback is given: without either
 * date, the range reads "No start date through No end date".
 */
function getSearchFilterDetails(filters: Fields): string[] {
  const getFilterValue = (name: string, fallback = '') => toTextOrEmpty(filters[name]) || fallback
  const subjects = toArrayOrEmpty<unknown>(filters['subjects']).map(toTextOrEmpty)
  const dates = `${getFilterValue('date_from', 'No start date')} through ${getFilterValue('date_to', 'No end date')}`
  // The line about subject matching appears only if there are subjects. If both of its fields are
  // empty, `trim` leaves an empty text, which the caller's filter removes.
  return [
    `Sender: ${getFilterValue('sender', 'No sender filter')} · Keywords: ${getFilterValue('keyword', 'None')}`,
    `Exact subjects: ${subjects.join(' OR ') || 'No exact subject filter.'}`,
    ...(subjects.length > 0
      ? [`${getFilterValue('subject_match')} ${getFilterValue('near_matches')}`.trim()]
      : []),
    `Date basis: ${getFilterValue('date_basis')}`,
    `Dates: ${dates} · ${getFilterValue('timezone')} · inclusive calendar dates when supplied.`,
    `Duplicates: ${getFilterValue('duplicates')}`,
  ]
}
