/** Reads a table with a line of headings: its rows by these names, in lower case. */
export function readCsv(text: string): Record<string, string>[] {
  const [headings = [], ...rows] = cellsOf(text)
  const names = headings.map(nameIn)
  return rows
    .filter((cells) => cells.some((cell) => cell.trim()))
    .map((cells) =>
      Object.fromEntries(names.map((name, index) => [name, (cells[index] ?? '').trim()])),
    )
}

const nameIn = (heading: string) => heading.trim().toLowerCase()

/**
 * The rows below the headings that fit, and how many lines stand above: a title, a period or an
 * account. The first line has the headings where none fit.
 */
export function readBelow(text: string, fit: (names: readonly string[]) => unknown) {
  const lines = text.split(/\r\n?|\n/)
  const found = lines.findIndex((line) => fit((cellsOf(line)[0] ?? []).map(nameIn)))
  const above = Math.max(0, found)
  return { above, rows: readCsv(lines.slice(above).join('\n')) }
}

/**
 * Texts with separators, quotes or line ends stand in quotes; what begins a formula stays a text.
 * Without the mark at its beginning Excel takes the letters for those of Windows.
 */
export const writeCsv = (rows: readonly (readonly string[])[]): string =>
  `\uFEFF${rows.map((row) => row.map(writeCell).join(',')).join('\r\n')}`

const writeCell = (text: string) =>
  quoteCell(FORMULA.test(text) && !NUMBER.test(text) ? `'${text}` : text)
const FORMULA = /^[=+\-@\t\r]/
/** "-4.50" and "+1 (555) 010-0700"; "+1-555-0107" would be worked out. */
const NUMBER = /^(?:[+-][\d.,]+|\+\d{1,3} ?[ (][\d ().-]+)$/

export const quoteCell = (text: string): string =>
  /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text

/** The cells of a table, whatever its program puts between them. */
export function cellsOf(text: string): string[][] {
  const table = text.replace(/^\uFEFF/, '')
  const between = separatorOf(table)
  const rows: string[][] = [[]]
  // A cell in quotes, or one without, and what ends it.
  const cell = new RegExp(
    `(?:"((?:[^"]|"")*)"|([^${between}\\r\\n]*))(${between}|\\r\\n?|\\n|$)`,
    'gy',
  )
  for (const [, quoted, plain = '', end] of table.matchAll(cell)) {
    rows.at(-1)?.push((quoted?.replaceAll('""', '"') ?? plain).replace(/^'(?=[=+\-@\t\r])/, ''))
    if (end === '') break
    if (end !== between) rows.push([])
  }
  return rows
}

/** The one that the first line with any has most often, outside its quotes: a title has none. */
function separatorOf(table: string): string {
  const [line = ''] = /^.*[,;\t].*/m.exec(table.replaceAll(/"(?:[^"]|"")*"/g, '')) ?? []
  const count = (separator: string) => line.split(separator).length
  return [',', ';', '\t'].reduce((best, other) => (count(other) > count(best) ? other : best))
}
