/** The rows of a table in text form, each by the names in its first line. */
export function readCsv(text: string): Record<string, string>[] {
  const [names = [], ...rows] = text
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .map(cellsOf)
  return rows.map((cells) =>
    Object.fromEntries(names.map((name, place) => [name.toLowerCase(), cells[place] ?? ''])),
  )
}

/** A cell in quotes may hold commas, and two quotes for one. */
const cellsOf = (line: string) =>
  [...line.matchAll(/(?:^|,)(?:"((?:[^"]|"")*)"|([^,]*))/g)].map(([, quoted, plain]) =>
    (quoted?.replaceAll('""', '"') ?? plain ?? '').trim(),
  )
