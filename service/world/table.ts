import { checkFields, type Checks } from './checks.ts'
import { refuse } from './refusal.ts'
import { refuseStale, revisionOf } from './revisions.ts'
import type { World } from './world.ts'

/**
 * Records with an id, in memory. Whoever writes to them is held to the same rules: a route, another
 * feature or the assistant.
 */
export interface Table<Row extends { id: number }> {
  all(): Row[]
  find(id: unknown): Row | undefined
  /** The record, or a 404 for the request at hand. */
  get(id: unknown): Row
  /** The same for somebody who has read this revision: a 409 when it was changed since. */
  getAt(id: unknown, revision: unknown): Row
  add(input: Partial<Row>): Row
  change(id: unknown, input: Partial<Row>): Row
  remove(id: unknown): void
}

export interface TableOptions<Row extends { id: number }> {
  /** What one record is called, in answers and refusals. */
  item: string
  /** Records that are there from the start; those that others name by their id bring it along. */
  sample?: Partial<Row>[]
  /** What a new record holds unless its input says otherwise; a function, where it is of that moment. */
  blank?: Partial<Row> | (() => Partial<Row>)
  /** Refuses bad input with a 422. The rules see the whole record, whether it is new or changed. */
  check?: Checks<Row>
  /** Counts how often a record was written, in its `revision`. */
  revision?: boolean
  /** The record as it is stored, for fields that the service works out; `known` is null for a new one. */
  save?: (record: Row, known: Row | null) => Row
  sort?: (a: Row, b: Row) => number
}

export function createTable<Row extends { id: number }>(
  { nextId, map }: Pick<World, 'nextId' | 'map'>,
  options: TableOptions<Row>,
): Table<Row> {
  const rows = map<number, Row>()
  const store = (record: Row, known: Row | null): Row => {
    checkFields(record, options.check)
    const saved = options.save?.(record, known) ?? record
    const row = options.revision ? { ...saved, revision: revisionOf(known) + 1 } : saved
    rows.set(row.id, row)
    return row
  }

  const create = (input: Partial<Row>, id: number): Row => {
    const { blank } = options
    const start = typeof blank === 'function' ? blank() : structuredClone(blank)
    return store({ ...start, ...input, id } as Row, null)
  }

  const table: Table<Row> = {
    all: () => (options.sort ? [...rows.values()].toSorted(options.sort) : [...rows.values()]),
    find: (id) => rows.get(Number(id)),
    get(id) {
      const row = table.find(id)
      if (!row) throw refuse(404, `This ${options.item} no longer exists.`)
      return row
    },
    getAt(id, revision) {
      const row = table.get(id)
      refuseStale(row, revision, options.item)
      return row
    },
    add: (input) => create(input, nextId()),
    change(id, input) {
      const known = table.get(id)
      return store({ ...known, ...input, id: known.id }, known)
    },
    remove: (id) => void rows.delete(table.get(id).id),
  }
  for (const sample of options.sample ?? []) create(structuredClone(sample), sample.id ?? nextId())
  return table
}
