import { refuse } from './refusal.ts'

/** Records with an id, in memory. */
export interface Table<Row extends { id: number }> {
  all(): Row[]
  find(id: unknown): Row | undefined
  /** The record, or a 404 for the request at hand. */
  get(id: unknown): Row
  add(input: Partial<Row>): Row
  change(id: unknown, input: Partial<Row>): Row
  remove(id: unknown): void
}

export interface TableOptions<Row extends { id: number }> {
  /** What one record is called, in answers and refusals. */
  item: string
  sample?: Partial<Row>[]
  /** What a new record holds unless its input says otherwise. */
  blank?: Partial<Row>
  /** The record as it is stored, for fields that the service works out; `known` is null for a new one. */
  save?: (record: Row, known: Row | null) => Row
  sort?: (a: Row, b: Row) => number
}

export function createTable<Row extends { id: number }>(
  nextId: () => number,
  options: TableOptions<Row>,
): Table<Row> {
  const rows = new Map<number, Row>()
  const store = (record: Row, known: Row | null) => {
    const saved = options.save?.(record, known) ?? record
    rows.set(saved.id, saved)
    return saved
  }

  const table: Table<Row> = {
    all: () => (options.sort ? [...rows.values()].toSorted(options.sort) : [...rows.values()]),
    find: (id) => rows.get(Number(id)),
    get(id) {
      const row = table.find(id)
      if (!row) throw refuse(404, `There is no such ${options.item}.`)
      return row
    },
    add: (input) => store({ ...options.blank, ...input, id: nextId() } as Row, null),
    change(id, input) {
      const known = table.get(id)
      return store({ ...known, ...input, id: known.id }, known)
    },
    remove: (id) => void rows.delete(table.get(id).id),
  }
  for (const sample of options.sample ?? []) table.add(structuredClone(sample))
  return table
}
