import type { Call } from './call.ts'
import { pageOf } from './paging.ts'
import { refuse } from './refusal.ts'
import type { Table, TableOptions } from './table.ts'
import type { World } from './world.ts'

export interface CollectionOptions<Row extends { id: number }> extends TableOptions<Row> {
  /** The name of the list in its answer: `{ contacts: […] }`. One record is named by `item`. */
  list: string
  /** Which records a list request asks for: `({ name }, query) => isFound(query, name)`. */
  filter?: (record: Row, query: URLSearchParams) => boolean
  /** Sends the list in pages of this size, by `page` and `per_page`. */
  page?: number
  /** Further fields of the list's answer, from all that the request asks for. */
  also?: (records: Row[]) => object
}

/** A table with the regular routes of a list: read, add, change, delete. */
export function createCollection<Row extends { id: number }>(
  world: World,
  path: string,
  options: CollectionOptions<Row>,
): Table<Row> {
  const { list, item, page, filter = () => true } = options
  const table = world.table<Row>(options)

  const find = (call: Call<'id'>) => {
    const record = table.get(call.params.id)
    if (!belongsTo(record, ownerIn(call))) throw refuse(404, `There is no such ${item}.`)
    return record
  }
  const change = (call: Call<'id'>) => {
    const { id } = find(call)
    const { expected_revision, ...input } = call.json<Row & { expected_revision: number }>()
    if (options.revision) table.getAt(id, expected_revision)
    return { success: true, [item]: table.change(id, input as Partial<Row>) }
  }

  world.on(`GET ${path}`, (call) => {
    const owned = table.all().filter((record) => belongsTo(record, ownerIn(call)))
    const found = owned.filter((record) => filter(record, call.query))
    const part = page ? pageOf(found, call.query, page) : null
    return {
      [list]: part?.rows ?? found,
      ...(part && { pagination: part.pagination }),
      ...options.also?.(found),
    }
  })
  world.on(`POST ${path}`, (call) => ({
    success: true,
    [item]: table.add({ ...call.json<Row>(), ...ownerIn(call) }),
  }))
  world.on(`GET ${path}/:id`, (call) => ({ [item]: find(call) }))
  world.on(`PUT ${path}/:id`, change)
  world.on(`PATCH ${path}/:id`, change)
  world.on(`DELETE ${path}/:id`, (call) => {
    table.remove(find(call).id)
    return { success: true }
  })
  return table
}

/** What a list belongs to: those of `/api/plans/:plan_id/items` have a `plan_id`. */
function ownerIn({ params }: Call): Record<string, number> {
  const names = Object.entries<string>(params).filter(([name]) => name !== 'id')
  return Object.fromEntries(names.map(([name, id]) => [name, Number(id)]))
}

const belongsTo = (record: object, owner: Record<string, number>) =>
  Object.entries(owner).every(([name, id]) => (record as Record<string, unknown>)[name] === id)
