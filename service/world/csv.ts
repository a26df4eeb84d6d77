/** Parses CSV with a header line. The keys of the rows are the column names in lower case. */
export function readCsvRecords(text: string): Record<string, string>[] {
  const [headings = [], ...rows] = parseCsvCells(text)
  const names = headings.map(normalizeHeading)
  return rows
    .filter((cells) => cells.some((cell) => cell.trim()))
    .map((cells) =>
      Object.fromEntries(names.map((name, index) => [name, (cells[index] ?? '').trim()])),
    )
}

const normalizeHeading = (heading: string) => heading.trim().toLowerCase()

/**
 * Parses a table that starts below other lines, such as a title or an account number. `isHeader`
 * recognizes the header line. Returns the rows, and the number of lines above the header. If no
 * line is recognized, the first one is the header.
 */
export function parseCsvTableBelowTitle(
  text: string,
  isHeader: (names: readonly string[]) => unknown,
) {
  const lines = text.split(/\r\n?|\n/)
  const found = lines.findIndex((line) =>
    isHeader((parseCsvCells(line)[0] ?? []).map(normalizeHeading)),
  )
  const headingIndex = Math.max(0, found)
  return { above: headingIndex, rows: readCsvRecords(lines.slice(headingIndex).join('\n')) }
}

/**
 * Converts rows to CSV. An apostrophe before formulas prevents spreadsheets from running them, and
 * a byte order mark makes Excel read the file as UTF-8.
 */
export const buildCsvText = (rows: readonly (readonly string[])[]): string =>
  `\uFEFF${rows.map((row) => row.map(quoteCsvCellAndDisableFormula).join(',')).join('\r\n')}`

const quoteCsvCellAndDisableFormula = (text: string) =>
  quoteCsvCell(FORMULA.test(text) && !NUMBER.test(text) ? `'${text}` : text)
const FORMULA = /^[=+\-@\t\r]/
/**
 * Matches amounts and phone numbers that begin with a sign, such as "-4.50" and "+1 (555)
 * 010-0700". They aren't treated as formulas, but "+1-555-0107" is, because spreadsheets would
 * calculate it.
 */
const NUMBER = /^(?:[+-][\d.,]+|\+\d{1,3} ?[ (][\d ().-]+)$/

export const quoteCsvCell = (text: string): string =>
  /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text

/**
 * Splits a CSV table into rows and cells. The cells can be separated by commas, semicolons or tabs.
 */
export function parseCsvCells(text: string): string[][] {
  const table = text.replace(/^\uFEFF/, '')
  const separator = detectCsvSeparator(table)
  const rows: string[][] = [[]]
  // Matches a quoted or unquoted cell, and the separator or line break after it.
  const cell = new RegExp(
    `(?:"((?:[^"]|"")*)"|([^${separator}\\r\\n]*))(${separator}|\\r\\n?|\\n|$)`,
    'gy',
  )
  for (const [, quoted, plain = '', end] of table.matchAll(cell)) {
    rows.at(-1)?.push((quoted?.replaceAll('""', '"') ?? plain).replace(/^'(?=[=+\-@\t\r])/, ''))
    if (end === '') break
    if (end !== separator) rows.push([])
  }
  return rows
}

/**
 * Returns the most frequent separator of a CSV table, without counting those in quotes. Only uses
 * the first line that contains a separator, because there may be a title above the table.
 */
function detectCsvSeparator(table: string): string {
  const [line = ''] = /^.*[,;\t].*/m.exec(table.replaceAll(/"(?:[^"]|"")*"/g, '')) ?? []
  const countColumns = (separator: string) => line.split(separator).length
  return [',', ';', '\t'].reduce((best, other) =>
    countColumns(other) > countColumns(best) ? other : best,
  )
}
