import { CUSTOMERS, JOBS, SUPPLIERS } from '../../company/company.ts'
import { daysFromNow } from '../../company/dates.ts'
import { pageOf } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'

export interface Memory {
  id: number
  memory_key: string
  memory_value: string
  audience: string
  tags: string
  owner_id: number | null
  thread_id: number | null
  updated_at: string
}

/** What the assistant remembers for the whole team. */
export default function memories(world: World) {
  const facts = world.use(session)
  const { all: everybody, nameOf } = world.use(people)
  const table = world.table<Memory>({
    item: 'memory',
    sample: SAMPLE,
    blank: { audience: 'all', tags: '', owner_id: null, thread_id: null },
    save: (memory, known) => ({
      ...memory,
      updated_at: known || !memory.updated_at ? new Date().toISOString() : memory.updated_at,
    }),
    check: {
      memory_key: (key) => !key?.trim() && 'A memory needs a key.',
      memory_value: (value) => !value?.trim() && 'A memory needs some content.',
    },
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || a.id - b.id,
  })
  const requireAdmin = () => {
    if (!facts.canAccessMemory) throw refuse(403, 'Only administrators can manage the memory.')
  }

  world.on('GET /admin/memory', ({ query }) => {
    requireAdmin()
    const [owner = '', audience = '', tag = '', keyword = ''] = FILTERS.map(
      (name) => query.get(name) ?? '',
    )
    const all = table.all()
    const found = all.filter(
      (it) =>
        (!owner || String(it.owner_id) === owner) &&
        (!audience || it.audience === audience) &&
        (!tag || tagsOf(it).includes(tag)) &&
        `${it.memory_key} ${it.memory_value}`.toLowerCase().includes(keyword.toLowerCase()),
    )
    const { rows, pagination } = pageOf(found, query, 25)
    return {
      memories: rows.map(({ owner_id, ...it }) => ({
        ...it,
        owner_name: nameOf(owner_id),
      })),
      pagination,
      stats: Object.fromEntries(
        ['all', 'staff', 'admin', 'private'].map((name) => [
          name,
          all.filter((it) => it.audience === name).length,
        ]),
      ),
      users: everybody().map(({ id, name }) => ({ id, name })),
      all_tags: [...new Set(all.flatMap(tagsOf))].toSorted(),
      filters: { owner, audience, tag, keyword },
    }
  })
  world.on('POST /admin/memory/delete', ({ json }) => {
    requireAdmin()
    for (const id of json<Chosen>().ids ?? []) table.remove(id)
  })
  world.on('POST /admin/memory/audience', ({ json }) => {
    requireAdmin()
    const { ids = [], audience = '' } = json<Chosen>()
    for (const id of ids) table.change(id, { audience })
  })
  world.on('POST /admin/memory/create', ({ json }) => {
    requireAdmin()
    const { key = '', value = '', ...others } = json<Record<string, string>>()
    table.add({ ...others, memory_key: key, memory_value: value, owner_id: facts.user.id })
  })
  world.on('POST /admin/memory/update', ({ json }) => {
    requireAdmin()
    const { id, field = '', value } = json<{ id: number; field: string; value: string }>()
    if (!['memory_key', 'memory_value', 'tags', 'audience'].includes(field))
      throw refuse(422, 'This can’t be changed.')
    table.change(id, { [field]: value })
  })
  return table
}

const FILTERS = ['owner', 'audience', 'tag', 'keyword']

interface Chosen {
  ids: number[]
  audience: string
}

const tagsOf = ({ tags }: Memory) =>
  tags
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)

const slug = (text: string) => text.replaceAll(/\W+/g, '_')

const memory = (key: string, value: string, others: Partial<Memory> = {}): Partial<Memory> => ({
  memory_key: key,
  memory_value: value,
  tags: key.split('::')[0] ?? '',
  ...others,
})

const BY_HAND = [
  memory(
    'policy::Warranty::duration',
    'We guarantee new roofs for ten years, repairs for two. The warranty covers our work and the flashing. It does not cover storms above 90 mph, walking on the roof, or antennas that others have put up. Whoever sells the house hands it on with a letter to us.',
    { tags: 'policy, warranty' },
  ),
  memory('policy::Payment::terms', '40% on signing, 60% when the roof is finished.'),
  memory('policy::Ladders::inspection', 'Every ladder is inspected in spring.', {
    audience: 'staff',
  }),
  memory(
    'process::Estimates::steps',
    'Measure\nTake pictures of the flashing\nAsk for the age of the roof\nSend the quote within two days\nCall after a week',
    { audience: 'staff', tags: 'process, sales' },
  ),
  memory('process::Rain::who_decides', 'Tom decides at six in the morning.', { audience: 'staff' }),
  memory('knowledge::Slate', 'Lasts a hundred years, weighs three times as much as shingles.'),
  memory('knowledge::Permits::county', 'The county answers in about nine days.'),
  memory('knowledge', 'We are closed between Christmas and New Year.'),
  memory('fact::License::number', 'CCB 214877, to be renewed every second spring.', {
    audience: 'admin',
  }),
  memory('fact::Bank::contact', 'Ask for Lena at the branch on Quay Road.', { audience: 'admin' }),
  memory('user::Tom_Okafor::role', 'Leads the crew. Knows slate best.', { owner_id: 12 }),
  memory('user::Priya_Raman::role', 'Writes the estimates, speaks Tamil.', { owner_id: 13 }),
  memory('preference::Maya::answers', 'Short, with the sum first.', {
    audience: 'private',
    owner_id: 11,
  }),
  memory('preference::Maya::mornings', 'No calls before eight.', {
    audience: 'private',
    owner_id: 11,
  }),
  memory('budget::Fuel::month', 'About $640 for both vans.', { audience: 'admin' }),
  memory('meeting::Monday::time', 'The crew meets at 6:45 in the yard.', { audience: 'staff' }),
  memory('client::Open_house', 'Partners may bring their customers on the first Friday.', {
    audience: 'partners',
    tags: 'client, events',
  }),
  memory('supply::Shingles::color', 'Most people choose charcoal.'),
]

/**
 * Three pages of memories: first the ones that were added by hand, then facts about the company's
 * work from the chat.
 */
const SAMPLE = [
  ...BY_HAND,
  ...CUSTOMERS.flatMap((it) => [
    memory(`contact::${slug(it.name)}::phone`, it.phone, { audience: 'staff' }),
    memory(`contact::${slug(it.name)}::email`, it.email, { audience: 'staff' }),
    memory(`contact::${slug(it.name)}::address`, it.address, { audience: 'staff' }),
  ]),
  ...SUPPLIERS.flatMap((it) => [
    memory(`company::${slug(it.company)}::sells`, it.sells),
    memory(`company::${slug(it.company)}::contact`, `${it.name}, ${it.phone}`),
    memory(`company::${slug(it.company)}::address`, it.address),
  ]),
  ...JOBS.flatMap((it) => [
    memory(`project::${slug(it.name)}::material`, it.material),
    memory(`project::${slug(it.name)}::kind`, it.kind),
    memory(`project::${slug(it.name)}::quote`, `${it.quote.number}, ${it.quote.status}`, {
      audience: 'staff',
    }),
  ]),
].map((entry, index) => ({ ...entry, updated_at: daysFromNow(-index, '08:15') }))
