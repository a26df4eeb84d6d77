import { ACCOUNT, CUSTOMERS, emailOf, PEOPLE, SUPPLIERS } from '../company.ts'
import { pageOf } from '../paging.ts'
import { isChosen, isFound } from '../search.ts'
import type { Table, World } from '../world.ts'
import session from './session.ts'

export interface Contact {
  id: number
  first_name: string
  last_name: string
  job_title: string
  /** The name of their company: not every one has a record. */
  company: string
  email: string
  phone: string
  address_line1: string
  type: 'client' | 'lead' | 'vendor' | 'partner' | 'personal' | 'other'
  status: 'active' | 'inactive'
  visibility: 'personal' | 'company'
  owner_id: number
  /** The people whom the owner of a personal contact lets see it. */
  shared_with: number[]
  notes: string
}

/** The address book: what belongs to the company, and what each person keeps. */
export default function contacts(world: World): Table<Contact> {
  const facts = world.use(session)
  const table = world.table<Contact>({
    item: 'contact',
    blank: BLANK,
    sample: SAMPLE,
    sort: (a, b) => nameOf(a).localeCompare(nameOf(b)),
  })

  /** What the signed-in user has to do with a contact; null for one that isn't theirs to see. */
  function relationshipTo({ owner_id, visibility, shared_with }: Contact) {
    const me = facts.user?.id ?? 0
    if (owner_id === me) return 'owner'
    if (visibility === 'company' && facts.role !== 'client') return 'company'
    return shared_with.includes(me) ? 'shared' : null
  }
  const toRow = (contact: Contact) => {
    const access_relationship = relationshipTo(contact)
    return {
      ...contact,
      access_relationship,
      owner_name: PEOPLE.find(({ id }) => id === contact.owner_id)?.name ?? null,
      can_edit: access_relationship === 'owner' || access_relationship === 'company',
    }
  }
  type Row = ReturnType<typeof toRow>
  const scopes: Record<string, (row: Row) => boolean> = {
    mine: (row) => row.access_relationship === 'owner',
    company: (row) => row.visibility === 'company',
    shared: (row) => row.access_relationship === 'shared',
  }

  world.on('GET /api/contacts/list', ({ query }) => {
    const visible = table
      .all()
      .map(toRow)
      .filter((row) => row.access_relationship)
    const isInScope = scopes[query.get('scope') ?? ''] ?? (() => true)
    const found = visible.filter(
      (row) =>
        isInScope(row) &&
        isChosen(query, 'type', row.type) &&
        isFound(query, nameOf(row), row.email, row.company, row.phone),
    )
    const counts = Object.entries(scopes).map(([scope, isIn]) => [
      scope,
      visible.filter(isIn).length,
    ])
    const { rows, pagination } = pageOf(found, query, 25)
    const stats = { total: visible.length, ...Object.fromEntries(counts) }
    return { data: rows, meta: { ...pagination, stats } }
  })
  world.on('GET /api/contacts/staff', ({ query }) => ({
    staff: PEOPLE.filter(({ role }) => role !== 'client')
      .map((person) => ({
        id: person.id,
        display_name: person.name,
        title: null,
        company: ACCOUNT.name,
        role: person.role,
        email: emailOf(person),
        work_phone: null,
      }))
      .filter(({ display_name, email }) => isFound(query, display_name, email)),
  }))
  return table
}

const nameOf = ({ first_name, last_name }: Contact) => `${first_name} ${last_name}`.trim()

const [maya, tom, priya] = PEOPLE

const BLANK: Partial<Contact> = {
  first_name: '',
  last_name: '',
  job_title: '',
  company: '',
  email: '',
  phone: '',
  address_line1: '',
  type: 'client',
  status: 'active',
  visibility: 'company',
  owner_id: maya.id,
  shared_with: [],
  notes: '',
}

/** A contact from one of the company's customers or suppliers. */
function contactOf({ name, company, email, phone, address }: Partner): Partial<Contact> {
  const [first_name = '', last_name = ''] = name.split(' ')
  return { first_name, last_name, company: company ?? '', email, phone, address_line1: address }
}
type Partner = (typeof CUSTOMERS)[number] | (typeof SUPPLIERS)[number]

const SAMPLE: Partial<Contact>[] = [
  ...CUSTOMERS.map(contactOf),
  ...SUPPLIERS.map((supplier): Partial<Contact> => ({ ...contactOf(supplier), type: 'vendor' })),
  {
    first_name: 'Signe',
    last_name: 'Lindqvist',
    phone: '(555) 010-0302',
    type: 'personal',
    visibility: 'personal',
    notes: 'Has the spare key to the yard.',
  },
  {
    first_name: 'Luis',
    last_name: 'Ferreira',
    job_title: 'Scaffolder',
    phone: '(555) 010-0317',
    type: 'partner',
    visibility: 'personal',
    owner_id: tom.id,
    shared_with: [maya.id],
  },
  {
    first_name: 'Anil',
    last_name: 'Raman',
    phone: '(555) 010-0325',
    type: 'personal',
    visibility: 'personal',
    owner_id: priya.id,
  },
]
