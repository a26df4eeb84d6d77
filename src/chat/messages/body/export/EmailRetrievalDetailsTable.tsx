/*
 * Builds the table from `COLUMNS`, where each entry pairs a header with a function that turns a
 * row into the text of its cell. The header row and the body rows loop over the same list, so they
 * can't get out of step, and a new column needs just one entry. Most cells replace missing values
 * with a text of their own.
 */
import { toTextOrEmpty, type Fields } from '../../../../lib/read.ts'
import { formatDateTime } from '../../../../lib/time.ts'

type Column = readonly [header: string, cell: (row: Fields) => string]

/**
 * Returns a cell function for one field. The fallback also replaces an empty text, not only a
 * missing field.
 */
const readText =
  (name: string, fallback = '') =>
  (row: Fields) =>
    toTextOrEmpty(row[name]) || fallback

/**
 * Headers must be unique because they serve as React keys. For truncation, null gives "Not
 * verified", but a missing value gives "No".
 */
const COLUMNS: readonly Column[] = [
  ['Source', readText('source')],
  [
    'UID / Provider ID',
    (row) =>
      toTextOrEmpty(row['uid']) || toTextOrEmpty(row['provider_message_id']) || 'Not available',
  ],
  ['Message-ID', readText('message_id', 'Not available')],
  ['Date header', readText('date_header', 'Not available')],
  ['INTERNALDATE', ({ internaldate }) => formatUnixTime(internaldate)],
  ['Full body captured', (row) => (row['full_body_captured'] ? 'Yes' : 'No')],
  ['Characters', readText('body_length_characters', 'Not verified')],
  ['Server size (bytes)', readText('server_size_bytes', 'Unavailable')],
  ['Fetched bytes', readText('bytes_fetched', 'Unavailable')],
  ['Size basis', readText('size_basis', 'Size unverified')],
  ['MIME parse', readText('parse_status', 'Not recorded')],
  ['All text parts decoded', (row) => formatYesOrNo(row['all_text_parts_decoded'], 'Not recorded')],
  [
    'Cap',
    (row) =>
      toTextOrEmpty(row['cap'])
        ? `${toTextOrEmpty(row['cap'])} ${toTextOrEmpty(row['cap_unit'])}`
        : 'None recorded',
  ],
  [
    'Cap / truncation',
    ({ cap_or_truncation_applied: wasCut }) =>
      wasCut === null ? 'Not verified' : formatYesOrNo(wasCut, 'No'),
  ],
]

/** Table with the evidence that each email was read completely. */
export function EmailRetrievalDetailsTable({ rows }: { rows: readonly Fields[] }) {
  return (
    <div className="qv-export-table">
      <table>
        <thead>
          <tr>
            {COLUMNS.map(([header]) => (
              <th key={header}>{header}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            <tr key={index}>
              {COLUMNS.map(([header, cell]) => (
                <td key={header}>{cell(row)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/**
 * Only real booleans count: 1 or "true" gives the fallback.
 */
function formatYesOrNo(value: unknown, fallback: string): string {
  if (value === true) return 'Yes'
  return value === false ? 'No' : fallback
}

/**
 * Converts seconds to milliseconds. Null, 0 and empty values become NaN first, since
 * `Number(null)` is 0 and would stand for the start of 1970.
 */
const formatUnixTime = (seconds: unknown): string =>
  formatDateTime(Number(seconds || Number.NaN) * 1000) || 'Not available'
