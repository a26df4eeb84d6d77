import { listOf, textOf, type Fields } from '../../../../lib/read.ts'
import type { Coverage } from './exportRun.ts'

/** Which folders of a mailbox were searched, and with which filters. */
export function SearchDetails({ coverage }: { coverage: readonly Coverage[] }) {
  if (coverage.length === 0) return null
  return (
    <details>
      <summary>Search details</summary>
      {coverage.map((entry, index) => (
        <ul key={index} className="qv-export-lines">
          {linesOf(entry).map((line, lineIndex) => (
            <li key={lineIndex}>{line}</li>
          ))}
        </ul>
      ))}
    </details>
  )
}

function linesOf({ selection, searched, skipped, metadata, repeated }: Coverage): string[] {
  return [
    selection,
    `Folders searched: ${searched.join(', ') || 'None yet'}`,
    ...skipped.map(({ folder, reason }) => `Skipped ${textOf(folder)}: ${textOf(reason)}`),
    ...(metadata ? rulesOf(metadata) : []),
    ...(repeated === null
      ? []
      : [`${repeated} repeated Gmail label appearances skipped before fetching the body.`]),
  ].filter(Boolean)
}

function rulesOf(rules: Fields): string[] {
  const rule = (name: string, otherwise = '') => textOf(rules[name]) || otherwise
  const subjects = listOf<unknown>(rules['subjects']).map(textOf)
  const dates = `${rule('date_from', 'No start date')} through ${rule('date_to', 'No end date')}`
  return [
    `Sender: ${rule('sender', 'No sender filter')} · Keywords: ${rule('keyword', 'None')}`,
    `Exact subjects: ${subjects.join(' OR ') || 'No exact subject filter.'}`,
    ...(subjects.length > 0 ? [`${rule('subject_match')} ${rule('near_matches')}`.trim()] : []),
    `Date basis: ${rule('date_basis')}`,
    `Dates: ${dates} · ${rule('timezone')} · inclusive calendar dates when supplied.`,
    `Duplicates: ${rule('duplicates')}`,
  ]
}
