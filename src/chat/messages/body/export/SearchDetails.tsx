/*
 * Lists what was searched for each coverage entry, in a block that the user can expand. Data flows
 * one way: an entry becomes an array of strings, and each string becomes one list item.
 */
import { toList, toText, type Fields } from '../../../../lib/read.ts'
import type { Coverage } from './exportRun.ts'

/** Which folders of a mailbox were searched, and with which filters. */
export function SearchDetails({ coverage }: { coverage: readonly Coverage[] }) {
  // Lets callers pass an empty coverage list without a check of their own.
  if (coverage.length === 0) return null
  return (
    <details>
      <summary>Search details</summary>
      {coverage.map((entry, index) => (
        <ul key={index} className="qv-export-lines">
          {getSearchLines(entry).map((line, lineIndex) => (
            <li key={lineIndex}>{line}</li>
          ))}
        </ul>
      ))}
    </details>
  )
}

function getSearchLines({ selection, searched, skipped, metadata, repeated }: Coverage): string[] {
  // Optional parts are spread in as empty arrays when they don't apply, which keeps the order of
  // the others fixed. The final filter drops lines without text.
  return [
    selection,
    `Folders searched: ${searched.join(', ') || 'None yet'}`,
    ...skipped.map(({ folder, reason }) => `Skipped ${toText(folder)}: ${toText(reason)}`),
    ...(metadata ? getFilterLines(metadata) : []),
    ...(repeated === null
      ? []
      : [`${repeated} repeated Gmail label appearances skipped before fetching the body.`]),
  ].filter(Boolean)
}

/**
 * Expects an object, so the caller leaves out these lines when `metadata` is null.
 */
function getFilterLines(rules: Fields): string[] {
  const getFilterValue = (name: string, fallback = '') => toText(rules[name]) || fallback
  // Two subjects "A" and "B" are displayed as "A OR B". With none, the joined text is empty and
  // the fallback sentence is used.
  const subjects = toList<unknown>(rules['subjects']).map(toText)
  const dates = `${getFilterValue('date_from', 'No start date')} through ${getFilterValue('date_to', 'No end date')}`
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
