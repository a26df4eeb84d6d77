import type { Call } from './call.ts'
import { refuse } from './refusal.ts'
import type { Table, TableOptions } from './table.ts'
import type { World } from './world.ts'

/** Field messages for bad input: `{ title: ['Give it a title.'] }`. */
export type FieldErrors = { [field: string]: string[] }

export interface CollectionOptions<Row extends { id: number }> extends TableOptions<Row> {
  /** The name of the list in its answer: `{ contacts: […] }`. One record is named by `item`. */
  list: string
  /** Refuses bad input with a 422; an empty object accepts it. */
  check?: (input: Partial<Row>, known: Row | null) => FieldErrors
  /** Which records a list request asks for: `({ name }, query) => isFound(query, name)`. */
  filter?: (record: Row, query: URLSearchParams) => boolean
  /** Sends the list in pages of this size, by `page` and `per_page`. */
  page?: number
  /** Records carry a revision: a write that expects another one gets a 409. */
  revision?: boolean
  /** Further fields of the list's answer, from all that the request asks for. */
  also?: (records: Row[]) => object
}

/** A table with the regular routes of a list: read, add, change, delete. */
export function createCollection<Row extends { id: number }>(
  world: World,
  path: string,
  options: CollectionOptions<Row>,
): Table<Row> {
  const { list, item } = options
  const table = world.table<Row>(
    options.revision ? { ...options, save: countRevisions(options) } : options,
  )

  const readInput = ({ json }: Call, known: Row | null) => {
    const { expected_revision, ...input } = json<Row & { expected_revision: number }>()
    const errors = options.check?.(input as Partial<Row>, known) ?? {}
    const [first] = Object.values(errors).flat()
    if (first) throw refuse(422, { error: first, message: first, errors })
    if (options.revision && known && expected_revision !== revisionOf(known))
      throw refuse(409, { error: 'Somebody else changed this meanwhile.', [item]: known })
    return input as Partial<Row>
  }
  const change = (call: Call<'id'>) => {
    const known = table.get(call.params.id)
    return { success: true, [item]: table.change(known.id, readInput(call, known)) }
  }

  world.on(`GET ${path}`, ({ query }) => {
    const found = table.all().filter((record) => options.filter?.(record, query) ?? true)
    const shown = options.page ? paged(list, found, query, options.page) : { [list]: found }
    return { ...shown, ...options.also?.(found) }
  })
  world.on(`POST ${path}`, (call) => ({ success: true, [item]: table.add(readInput(call, null)) }))
  world.on(`GET ${path}/:id`, ({ params }) => ({ [item]: table.get(params.id) }))
  world.on(`PUT ${path}/:id`, change)
  world.on(`PATCH ${path}/:id`, change)
  world.on(`DELETE ${path}/:id`, ({ params }) => {
    table.remove(params.id)
    return { success: true }
  })
  return table
}

function paged(list: string, found: object[], query: URLSearchParams, size: number) {
  const perPage = Number(query.get('per_page')) || size
  const page = Math.max(1, Number(query.get('page')) || 1)
  return {
    [list]: found.slice((page - 1) * perPage, page * perPage),
    pagination: {
      page,
      per_page: perPage,
      total: found.length,
      last_page: Math.max(1, Math.ceil(found.length / perPage)),
    },
  }
}

const revisionOf = (record: object) => Number((record as { revision?: number }).revision ?? 0)

function countRevisions<Row extends { id: number }>({ save }: TableOptions<Row>) {
  return (record: Row, known: Row | null): Row => {
    const revision = known ? revisionOf(known) + 1 : 1
    return { ...(save?.(record, known) ?? record), revision }
  }
}
