/*
 * Serves the administration of the assistant's memories from one table that starts with sample
 * entries. Each endpoint first checks the current user's access, then reads or changes the table,
 * whose hooks validate entries, set their dates and sort them. The list endpoint filters and pages
 * the rows, but takes its statistics and tags from the whole table. The table is also returned, so
 * that other features can use the same memories.
 */
import { CUSTOMERS, JOBS, SUPPLIERS } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'

export interface Memory {
  id: number
  /**
   * Parts are joined by "::", as in "policy::Payment::terms". In the samples, the first part
   * doubles as the default tag.
   */
  memory_key: string
  memory_value: string
  audience: string
  /**
   * A single string with commas between the tags. getMemoryTags splits it.
   */
  tags: string
  /**
   * Null if the memory belongs to nobody in particular.
   */
  owner_id: number | null
  thread_id: number | null
  /**
   * Compared as text for sorting, so the format has to put larger units first.
   */
  updated_at: string
}

/**
 * Endpoints for the facts that the assistant remembers. Administrators can see and change all of
 * them.
 */
export default function memories(world: World) {
  const currentSession = world.use(session)
  const { all: getAllPeople, getName } = world.use(people)
  const table = world.table<Memory>({
    item: 'memory',
    sample: SAMPLE,
    blank: { audience: 'all', tags: '', owner_id: null, thread_id: null },
    // A change gets the current time. A new entry keeps a date that it brings along, which is how
    // the samples keep their staggered dates.
    save: (memory, previous) => ({
      ...memory,
      updated_at: previous || !memory.updated_at ? new Date().toISOString() : memory.updated_at,
    }),
    check: {
      // A check gives false if the value is fine and the message otherwise. Text that consists of
      // spaces counts as empty.
      memory_key: (key) => !key?.trim() && 'A memory needs a key.',
      memory_value: (value) => !value?.trim() && 'A memory needs some content.',
    },
    // Newest first. Entries with the same time are ordered by ascending ID.
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || a.id - b.id,
  })
  // Looks at the session on each call, so a change of user takes effect with the next request.
  const requireMemoryAccess = () => {
    if (!currentSession.canAccessMemory)
      throw refuse(403, 'Only administrators can manage the memory.')
  }

  world.on('GET /admin/memory', ({ query }) => {
    requireMemoryAccess()
    // The variables are matched to FILTERS by position, so both must keep the same order.
    const [owner = '', audience = '', tag = '', keyword = ''] = FILTERS.map(
      (name) => query.get(name) ?? '',
    )
    const all = table.all()
    // All conditions must hold, and an empty filter lets everything pass. IDs are compared as text
    // because the query has no numbers. A tag must match completely, while the keyword can be any
    // part of the key or content.
    const matches = all.filter(
      (it) =>
        (!owner || String(it.owner_id) === owner) &&
        (!audience || it.audience === audience) &&
        (!tag || getMemoryTags(it).includes(tag)) &&
        `${it.memory_key} ${it.memory_value}`.toLowerCase().includes(keyword.toLowerCase()),
    )
    const { rows, pagination } = paginate(matches, query, 25)
    // The number for "all" counts memories whose audience is "all", not the total. The rows carry
    // the owner's name instead of the ID.
    return {
      memories: rows.map(({ owner_id, ...it }) => ({
        ...it,
        owner_name: getName(owner_id),
      })),
      pagination,
      stats: Object.fromEntries(
        ['all', 'staff', 'admin', 'private'].map((name) => [
          name,
          all.filter((it) => it.audience === name).length,
        ]),
      ),
      users: getAllPeople().map(({ id, name }) => ({ id, name })),
      all_tags: [...new Set(all.flatMap(getMemoryTags))].toSorted(),
      filters: { owner, audience, tag, keyword },
    }
  })
  world.on('POST /admin/memory/delete', ({ json }) => {
    requireMemoryAccess()
    for (const id of json<BulkRequest>().ids ?? []) table.remove(id)
  })
  world.on('POST /admin/memory/audience', ({ json }) => {
    requireMemoryAccess()
    const { ids = [], audience = '' } = json<BulkRequest>()
    for (const id of ids) table.change(id, { audience })
  })
  world.on('POST /admin/memory/create', ({ json }) => {
    requireMemoryAccess()
    const { key = '', value = '', ...otherFields } = json<Record<string, string>>()
    // The request's short names are mapped to the table's. The owner comes last, so that an
    // owner_id in the request can't replace the current user.
    table.add({
      ...otherFields,
      memory_key: key,
      memory_value: value,
      owner_id: currentSession.user.id,
    })
  })
  world.on('POST /admin/memory/update', ({ json }) => {
    requireMemoryAccess()
    const { id, field = '', value } = json<{ id: number; field: string; value: string }>()
    // The request names the column to change, so this list keeps the ID, owner and date out of its
    // reach.
    if (!['memory_key', 'memory_value', 'tags', 'audience'].includes(field))
      throw refuse(422, 'This can’t be changed.')
    table.change(id, { [field]: value })
  })
  return table
}

const FILTERS = ['owner', 'audience', 'tag', 'keyword']

/**
 * Shared by two endpoints. Deleting ignores the audience.
 */
interface BulkRequest {
  ids: number[]
  audience: string
}

/**
 * "policy, warranty" gives two tags. The filter is needed because splitting an empty string gives
 * one empty tag.
 */
const getMemoryTags = ({ tags }: Memory) =>
  tags
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)

/**
 * Keeps upper and lower case: "Tom Okafor" becomes Tom_Okafor.
 */
const toSlug = (text: string) => text.replaceAll(/\W+/g, '_')

/**
 * Without tags of its own, "policy::Payment::terms" is tagged "policy". Other fields come last and
 * can replace that tag.
 */
const createMemory = (
  key: string,
  value: string,
  otherFields: Partial<Memory> = {},
): Partial<Memory> => ({
  memory_key: key,
  memory_value: value,
  tags: key.split('::')[0] ?? '',
  ...otherFields,
})

/**
 * The order matters: SAMPLE dates each entry further back the higher its index is, so these appear
 * before the derived ones.
 */
const MANUAL_MEMORIES = [
  createMemory(
    'policy::Warranty::duration',
    'We guarantee new roofs for ten years and repairs for two. The warranty covers our work and the flashing. It doesn’t cover winds above 90 mph, people walking on the roof, or antennas installed by others. If you sell the house, write to us to transfer the warranty.',
    { tags: 'policy, warranty' },
  ),
  createMemory('policy::Payment::terms', '40% on signing, 60% when the roof is finished.'),
  createMemory('policy::Ladders::inspection', 'Every ladder is inspected in spring.', {
    audience: 'staff',
  }),
  createMemory(
    'process::Estimates::steps',
    'Measure\nTake pictures of the flashing\nAsk for the age of the roof\nSend the quote within two days\nCall after a week',
    { audience: 'staff', tags: 'process, sales' },
  ),
  createMemory('process::Rain::who_decides', 'Tom decides at six in the morning.', {
    audience: 'staff',
  }),
  createMemory(
    'knowledge::Slate',
    'Lasts a hundred years and weighs three times as much as shingles.',
  ),
  createMemory('knowledge::Permits::county', 'The county responds in about nine days.'),
  createMemory('knowledge', 'We are closed between Christmas and New Year.'),
  createMemory('fact::License::number', 'CCB 214877, renewed every other spring.', {
    audience: 'admin',
  }),
  createMemory('fact::Bank::contact', 'Ask for Lena at the branch on Quay Road.', {
    audience: 'admin',
  }),
  createMemory('user::Tom_Okafor::role', 'Leads the crew. Knows slate best.', { owner_id: 12 }),
  createMemory('user::Priya_Raman::role', 'Writes the estimates, speaks Tamil.', { owner_id: 13 }),
  createMemory('preference::Maya::answers', 'Short, with the total first.', {
    audience: 'private',
    owner_id: 11,
  }),
  createMemory('preference::Maya::mornings', 'No calls before eight.', {
    audience: 'private',
    owner_id: 11,
  }),
  createMemory('budget::Fuel::month', 'About $640 for both vans.', { audience: 'admin' }),
  createMemory('meeting::Monday::time', 'The crew meets at 6:45 in the yard.', {
    audience: 'staff',
  }),
  createMemory(
    'client::Open_house',
    'Partners can bring their customers on the first Friday of the month.',
    {
      audience: 'partners',
      tags: 'client, events',
    },
  ),
  createMemory('supply::Shingles::color', 'Most people choose charcoal.'),
]

/**
 * Sample memories of the assistant, enough for three pages: first those that were added by hand,
 * then facts about the company's work from the chat.
 */
const SAMPLE = [
  ...MANUAL_MEMORIES,
  ...CUSTOMERS.flatMap((it) => [
    createMemory(`contact::${toSlug(it.name)}::phone`, it.phone, { audience: 'staff' }),
    createMemory(`contact::${toSlug(it.name)}::email`, it.email, { audience: 'staff' }),
    createMemory(`contact::${toSlug(it.name)}::address`, it.address, { audience: 'staff' }),
  ]),
  ...SUPPLIERS.flatMap((it) => [
    createMemory(`company::${toSlug(it.company)}::sells`, it.sells),
    createMemory(`company::${toSlug(it.company)}::contact`, `${it.name}, ${it.phone}`),
    createMemory(`company::${toSlug(it.company)}::address`, it.address),
  ]),
  ...JOBS.flatMap((it) => [
    createMemory(`project::${toSlug(it.name)}::material`, it.material),
    createMemory(`project::${toSlug(it.name)}::kind`, it.kind),
    createMemory(`project::${toSlug(it.name)}::quote`, `${it.quote.number}, ${it.quote.status}`, {
      audience: 'staff',
    }),
  ]),
].map((entry, index) => ({ ...entry, updated_at: dateTimeFromNow(-index, '08:15') }))
