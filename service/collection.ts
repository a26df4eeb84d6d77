import { refuse, type Call } from './router.ts'
import type { World } from './world.ts'

export interface Item {
  id: number
}

export interface CollectionOptions<Record extends Item> {
  /** The name of the list in its answer: `{ contacts: […] }`. */
  list: string
  /** The name of one record in its answer: `{ contact: … }`. */
  item: string
  sample: Partial<Record>[]
  /** What a new record holds unless its input says otherwise. */
  blank?: Partial<Record>
  /** Field messages for bad input; an empty object accepts it. */
  check?: (input: Partial<Record>, known: Record | null) => { [field: string]: string[] }
  /** The record as it is stored, for fields that the service works out; `known` is null for a new one. */
  save?: (record: Record, known: Record | null) => Record
  /** Which records a list request asks for. */
  filter?: (record: Record, query: URLSearchParams) => boolean
  sort?: (a: Record, b: Record) => number
  /** Sends the list in pages, by `page` and `per_page`. */
  page?: number
  /** Records carry a revision: a write that expects another one gets a 409. */
  revision?: boolean
  /** Further fields of the list's answer. */
  also?: (records: Record[]) => object
}

export interface Collection<Record extends Item> {
  all(): Record[]
  find(id: number | string): Record | undefined
  /** The record, or a 404 for the request at hand. */
  get(id: number | string): Record
  add(input: Partial<Record>): Record
  change(id: number | string, input: Partial<Record>): Record
  remove(id: number | string): void
}

export function createCollection<Record extends Item>(
  world: World,
  path: string,
  options: CollectionOptions<Record>,
): Collection<Record> {
  const records = new Map<number, Record>()
  const store = (record: Record, known: Record | null) => {
    const saved = options.save?.(record, known) ?? record
    records.set(saved.id, saved)
    return saved
  }

  const collection: Collection<Record> = {
    all: () =>
      options.sort ? [...records.values()].toSorted(options.sort) : [...records.values()],
    find: (id) => records.get(Number(id)),
    get(id) {
      const record = collection.find(id)
      if (!record) throw refuse(404, `There is no such ${options.item}.`)
      return record
    },
    add(input) {
      const revision = options.revision && { revision: 1 }
      const record = { ...options.blank, ...input, ...revision, id: world.nextId() }
      return store(record as Record, null)
    },
    change(id, input) {
      const known = collection.get(id)
      const revision = options.revision && { revision: revisionOf(known) + 1 }
      return store({ ...known, ...input, ...revision, id: known.id }, known)
    },
    remove(id) {
      records.delete(collection.get(id).id)
    },
  }

  const checked = ({ json }: Call, known: Record | null) => {
    const { expected_revision, ...input } = json<Partial<Record> & { expected_revision?: number }>()
    const errors = options.check?.(input as Partial<Record>, known) ?? {}
    const [first] = Object.values(errors).flat()
    if (first) throw refuse(422, { error: first, message: first, errors })
    if (options.revision && known && expected_revision !== revisionOf(known))
      throw refuse(409, { error: 'Somebody else changed this meanwhile.', [options.item]: known })
    return input as Partial<Record>
  }
  const change = (call: Call<'id'>) => {
    const known = collection.get(call.params.id)
    const record = collection.change(known.id, checked(call, known))
    return { success: true, [options.item]: record }
  }

  world.on(`GET ${path}`, ({ query }) => {
    const found = collection.all().filter((record) => options.filter?.(record, query) ?? true)
    return { ...paged(found, query, options), ...options.also?.(found) }
  })
  world.on(`POST ${path}`, (call) => ({
    success: true,
    [options.item]: collection.add(checked(call, null)),
  }))
  world.on(`GET ${path}/:id`, ({ params }) => ({
    [options.item]: collection.get(params.id),
  }))
  world.on(`PUT ${path}/:id`, change)
  world.on(`PATCH ${path}/:id`, change)
  world.on(`DELETE ${path}/:id`, ({ params }) => {
    collection.remove(params.id)
    return { success: true }
  })

  for (const sample of options.sample) collection.add(structuredClone(sample))
  return collection
}

function paged<Record extends Item>(
  found: Record[],
  query: URLSearchParams,
  { list, page: size }: CollectionOptions<Record>,
) {
  if (!size) return { [list]: found }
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

const revisionOf = (record: object) => Number((record as { revision?: number }).revision ?? 1)
