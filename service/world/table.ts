import { validateFields, type Checks } from './checks.ts'
import { refuse } from './refusal.ts'
import { throwIfRevisionIsStale, getRevision } from './revisions.ts'
import type { World } from './world.ts'

/**
 * Stores records with an id in memory. The same checks apply to all writes, whether they come from
 * a route, another feature or the assistant.
 */
export interface Table<Row extends { id: number }> {
  all(): Row[]
  find(id: unknown): Row | undefined
  /** Returns the record, or responds to the current request with a 404. */
  get(id: unknown): Row
  /** Like `get`, but responds with a 409 if the record has changed since the given revision. */
  getAtRevision(id: unknown, revision: unknown): Row
  add(input: Partial<Row>): Row
  change(id: unknown, input: Partial<Row>): Row
  remove(id: unknown): void
}

export interface TableOptions<Row extends { id: number }> {
  /** What a record of this table is called in responses and error messages, for example "task". */
  item: string
  /**
   * Records that the table contains at first. If other records refer to one of them, it needs a
   * fixed id.
   */
  sample?: Partial<Row>[]
  /** Default values of a new record. Use a function if they depend on the current time. */
  blank?: Partial<Row> | (() => Partial<Row>)
  /**
   * Rejects invalid records with a 422. The checks always get the complete record, even if only
   * some of its fields are changed.
   */
  check?: Checks<Row>
  /** Whether the field `revision` counts how often a record has been saved. */
  revision?: boolean
  /**
   * Called before a record is stored. Returns the version to store, for example with computed
   * fields. `previous` is the version that was stored before, or null for a new record.
   */
  save?: (record: Row, previous: Row | null) => Row
  sort?: (a: Row, b: Row) => number
}

export function createTable<Row extends { id: number }>(
  { nextId, map }: Pick<World, 'nextId' | 'map'>,
  options: TableOptions<Row>,
): Table<Row> {
  const rows = map<number, Row>()
  const validateAndStoreRow = (record: Row, previousRow: Row | null): Row => {
    validateFields(record, options.check)
    const saved = options.save?.(record, previousRow) ?? record
    const row = options.revision ? { ...saved, revision: getRevision(previousRow) + 1 } : saved
    rows.set(row.id, row)
    return row
  }

  const createRow = (input: Partial<Row>, id: number): Row => {
    const { blank } = options
    const start = typeof blank === 'function' ? blank() : structuredClone(blank)
    return validateAndStoreRow({ ...start, ...input, id } as Row, null)
  }

  const table: Table<Row> = {
    all: () => (options.sort ? [...rows.values()].toSorted(options.sort) : [...rows.values()]),
    find: (id) => rows.get(Number(id)),
    get(id) {
      const row = table.find(id)
      if (!row) throw refuse(404, `This ${options.item} no longer exists.`)
      return row
    },
    getAtRevision(id, revision) {
      const row = table.get(id)
      throwIfRevisionIsStale(row, revision, options.item)
      return row
    },
    add: (input) => createRow(input, nextId()),
    change(id, input) {
      const existing = table.get(id)
      return validateAndStoreRow({ ...existing, ...input, id: existing.id }, existing)
    },
    remove: (id) => void rows.delete(table.get(id).id),
  }
  for (const sample of options.sample ?? [])
    createRow(structuredClone(sample), sample.id ?? nextId())
  return table
}
