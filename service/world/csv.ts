/** Reads a table with a line of headings: its rows by these names, in lower case. */
export function readCsv(text: string): Record<string, string>[] {
  const [headings = [], ...rows] = cellsOf(text)
  const names = headings.map((heading) => heading.trim().toLowerCase())
  return rows
    .filter((cells) => cells.some((cell) => cell.trim()))
    .map((cells) => Object.fromEntries(names.map((name, at) => [name, (cells[at] ?? '').trim()])))
}

/** Texts with commas, quotes or line ends stand in quotes; what begins a formula stays a text. */
export const writeCsv = (rows: readonly (readonly string[])[]): string =>
  rows.map((row) => row.map(writeCell).join(',')).join('\r\n')

const writeCell = (text: string) => quoteCell(/^[=+\-@\t\r]/.test(text) ? `'${text}` : text)

export const quoteCell = (text: string): string =>
  /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text

export function cellsOf(text: string): string[][] {
  const rows: string[][] = [[]]
  // A cell in quotes, or one without, and what ends it.
  const cell = /(?:"((?:[^"]|"")*)"|([^,\r\n]*))(,|\r?\n|$)/gy
  for (const [, quoted, plain = '', end] of text.replace(/^\uFEFF/, '').matchAll(cell)) {
    rows.at(-1)?.push(quoted?.replaceAll('""', '"') ?? plain)
    if (end === '') break
    if (end !== ',') rows.push([])
  }
  return rows
}
