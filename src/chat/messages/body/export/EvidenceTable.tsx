/*
 * Turns records about fetched emails into a table with one row per record. Each column carries its
 * own function for reading a cell, so the component itself knows nothing about field names. The
 * order of `COLUMNS` is the order on screen, for headers and cells alike.
 */
import { textOf, type Fields } from '../../../../lib/read.ts'
import { formatMoment } from '../../../../lib/time.ts'

type Column = readonly [header: string, cell: (row: Fields) => string]

/**
 * Takes the field name first and the row later, which lets simple columns be declared without
 * writing a function for each.
 */
const text =
  (name: string, otherwise = '') =>
  (row: Fields) =>
    textOf(row[name]) || otherwise

/**
 * The ID column prefers `uid` and falls back to `provider_message_id`. "Full body captured" goes
 * by truthiness, so a missing value reads "No", whereas "All text parts decoded" reads "Not
 * recorded" in that case.
 */
const COLUMNS: readonly Column[] = [
  ['Source', text('source')],
  [
    'UID / Provider ID',
    (row) => textOf(row['uid']) || textOf(row['provider_message_id']) || 'Not available',
  ],
  ['Message-ID', text('message_id', 'Not available')],
  ['Date header', text('date_header', 'Not available')],
  ['INTERNALDATE', ({ internaldate }) => timeOf(internaldate)],
  ['Full body captured', (row) => (row['full_body_captured'] ? 'Yes' : 'No')],
  ['Characters', text('body_length_characters', 'Not verified')],
  ['Server size (bytes)', text('server_size_bytes', 'Unavailable')],
  ['Fetched bytes', text('bytes_fetched', 'Unavailable')],
  ['Size basis', text('size_basis', 'Size unverified')],
  ['MIME parse', text('parse_status', 'Not recorded')],
  ['All text parts decoded', (row) => answer(row['all_text_parts_decoded'], 'Not recorded')],
  [
    'Cap',
    (row) =>
      textOf(row['cap']) ? `${textOf(row['cap'])} ${textOf(row['cap_unit'])}` : 'None recorded',
  ],
  [
    'Cap / truncation',
    ({ cap_or_truncation_applied: wasCut }) =>
      wasCut === null ? 'Not verified' : answer(wasCut, 'No'),
  ],
]

/** Evidence that each email was read completely. */
export function EvidenceTable({ rows }: { rows: readonly Fields[] }) {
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
 * Keeps "unknown" apart from "no": anything other than true or false gives the text the column has
 * chosen.
 */
function answer(value: unknown, otherwise: string): string {
  if (value === true) return 'Yes'
  return value === false ? 'No' : otherwise
}

/**
 * The value is in seconds, so 60 becomes 60000 milliseconds. A missing time must turn into NaN
 * before the multiplication, or null would count as 0.
 */
const timeOf = (seconds: unknown): string =>
  formatMoment(Number(seconds || Number.NaN) * 1000) || 'Not available'
