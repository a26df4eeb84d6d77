/*
 * Sets up the tables for companies and the records that belong to them, and registers the
 * endpoints that read and change them. Requests go through the tables, which hold the checks and
 * conversions of each kind of record. Saving a company also clears the internal flag on the
 * others, so that step has to follow each save that can set the flag. Services, products, FAQs and
 * team contacts share one set of routes, which tie each row to the company in the path. The tables
 * are returned at the end for other features to use.
 */
import { getEmployeeEmail, PEOPLE } from '../../company/company.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import projects from '../projects/projects.ts'
import people from '../users/people.ts'
import { COMPANIES, FAQS, PRODUCTS, SERVICES } from './sample.ts'

/**
 * Flags are numbers and not booleans, so that they can be subtracted, as the sorting of the
 * company list does.
 */
type Flag = 0 | 1

/** Text fields of a company. All of them are optional. */
const TEXT_FIELDS = [
  'type',
  'industry',
  'size',
  'annual_revenue',
  'elevator_pitch',
  'mission_statement',
  'core_values',
  'description',
  'bio',
  'tags',
  'phone',
  'email',
  'website',
  'address1',
  'address2',
  'city',
  'state',
  'zip',
  'country',
  'business_hours',
  'timezone',
  'service_area',
  'languages_spoken',
  'certifications_licenses',
  'accepted_payments',
  'cancellation_policy',
  'refund_policy',
  'payment_terms',
  'booking_requirements',
  'facebook',
  'twitter',
  'linkedin',
  'instagram',
  'google_business',
  'staff_notes',
  'admin_notes',
  'default_quoting_permission',
  'ai_agent_settings',
  'review_standards',
  'operating_jurisdictions',
] as const

/**
 * A name in `TEXT_FIELDS` becomes a property here, gets null as its default in `BLANK_COMPANY`,
 * and can therefore be saved from a form.
 */
export interface Company extends Record<(typeof TEXT_FIELDS)[number], string | null> {
  id: number
  company_name: string
  status: 'active' | 'prospect' | 'inactive' | 'archived'
  /** Whether the company is the account's own business: 1 if it is, otherwise 0. */
  is_internal: Flag
  founded: number | null
  employee_count: number | null
  /**
   * `users` are the ids of the clients who belong to the company. `staff_users` are the ids of the
   * staff members who are responsible for it.
   */
  users: number[]
  /**
   * Both lists decide who appears in `company_users`, but only `users` decides which company a
   * client gets from `/api/my-company`.
   */
  staff_users: number[]
  /**
   * This field and `parent_company_id` are neither accepted from forms nor included in the details
   * that are sent back.
   */
  relationship: 'client' | 'owned'
  parent_company_id: number | null
}

export interface CompanyService {
  id: number
  company_id: number
  name: string
  description: string
  category: string
  price_type: 'reference' | 'fixed' | 'range' | 'hourly'
  /**
   * The price book for documents uses this as the price of the service, and leaves the service out
   * if it is null or 0.
   */
  price_min: number | null
  price_max: number | null
  unit: string
  is_active: Flag
}

export interface CompanyProduct {
  id: number
  company_id: number
  name: string
  description: string
  category: string
  sku: string
  price: number | null
  price_range_min: number | null
  price_range_max: number | null
  unit: string
  /**
   * What the assistant can tell customers about the product: only that it exists, a price range, or
   * its price.
   */
  quoting_permission: 'reference_only' | 'range_only' | 'quote_directly'
  status: 'active' | 'unavailable' | 'seasonal' | 'discontinued'
  source: string
}

export interface CompanyFaq {
  id: number
  company_id: number
  question: string
  answer: string
  category: string
  is_active: Flag
}

/**
 * A person at a company who handles certain subjects, such as complaints. If this person is also a
 * user or in the address book, their name, phone and email come from there.
 */
export interface TeamContact {
  id: number
  company_id: number
  name: string
  role: string
  handles: string
  phone: string
  email: string
  source_id: number | null
  source_type: 'user' | 'contact' | null
}

/**
 * Endpoints for companies: the user's own, with its services and products, and the companies that
 * it works with.
 */
export default function companies(world: World) {
  const currentSession = world.use(session)
  // The blank records are constants at the end of the module, so this function can only run once
  // the module has finished loading.
  const table = world.table<Company>({
    item: 'company',
    blank: BLANK_COMPANY,
    sample: COMPANIES,
    check: {
      email: (email) => Boolean(email) && !email?.includes('@') && 'Enter a full email address.',
    },
    // The flag has to be a number, because the company list sorts by the difference between two
    // flags. True becomes 1, and a missing value becomes 0.
    save: (record) => ({ ...record, is_internal: record.is_internal ? 1 : 0 }),
  })
  // Searches again on each call, because saving another company can move the flag. The result is
  // undefined if no company has it.
  const getOwnCompany = () => table.all().find(({ is_internal }) => is_internal)
  // Read once during setup, as the default for new rows, so it doesn't follow a later change of
  // the internal company. It is 0 if there is none. The shared POST route sets its own
  // `company_id` instead.
  const company_id = getOwnCompany()?.id ?? 0
  const services = world.table<CompanyService>({
    item: 'service',
    blank: { ...BLANK_SERVICE, company_id },
    sample: SERVICES,
    check: { name: requireName('service') },
    save: createNumberConverter('price_min', 'price_max'),
  })
  const products = world.table<CompanyProduct>({
    item: 'product',
    blank: { ...BLANK_PRODUCT, company_id },
    sample: PRODUCTS,
    check: {
      name: requireName('product'),
      // `Number` makes this work for text as well: '-5' is refused, while null and '' count as 0
      // and pass.
      price: (price) => Number(price) < 0 && 'A price can’t be less than 0.',
    },
    save: createNumberConverter('price', 'price_range_min', 'price_range_max'),
  })
  const faqs = world.table<CompanyFaq>({
    item: 'FAQ',
    blank: { category: '', is_active: 1, company_id },
    sample: FAQS,
    check: {
      question: (text) => !text?.trim() && 'Write the question.',
      answer: (text) => !text?.trim() && 'Write the answer.',
    },
  })
  const teamContacts = world.table<TeamContact>({
    item: 'contact',
    blank: { ...BLANK_CONTACT, company_id },
    sample: TEAM,
    check: { name: requireName('contact') },
  })

  /**
   * Removes the status of being the account's own business from all other companies, because only
   * one can have it.
   */
  function unmarkOtherInternalCompanies({ id, is_internal }: Company) {
    // Saving a company without the flag leaves the others alone, so it is possible that no company
    // is internal. `getOwnCompany` then finds nothing.
    if (!is_internal) return
    // The saved company is skipped by its id. Without that, it would lose the flag that it has
    // just received.
    for (const other of table.all())
      if (other.id !== id && other.is_internal) table.change(other.id, { is_internal: 0 })
  }
  const canEditCompanies = () => isAdmin(currentSession)

  // Collects everything for the page of one company. The routes that save a company also call it,
  // but send back only the `company` part.
  function getCompanyDetails(company: Company) {
    // The two id lists are taken out of the company's fields because the response has them under
    // other names, `assigned_user_ids` and `assigned_staff_ids`.
    const { users, staff_users, relationship: _, parent_company_id: __, ...fields } = company
    const filterByCompany = <Row extends { company_id: number }>(rows: Row[]) =>
      rows.filter((row) => row.company_id === company.id)
    const book = filterByCompany(products.all())
    // The lists below are made by filtering people and not by looking up ids. Someone in both id
    // lists therefore appears once, and an id that matches nobody is left out.
    const { all, getTeam } = world.use(people)
    return {
      company: fields,
      role: currentSession.role,
      can_edit: canEditCompanies(),
      services: filterByCompany(services.all()),
      products: book,
      product_stats: getProductStats(book),
      product_count: book.length,
      active_product_count: getProductStats(book).active,
      faqs: filterByCompany(faqs.all()),
      team_contacts: filterByCompany(teamContacts.all()),
      company_users: all().filter(({ id }) => [...users, ...staff_users].includes(id)),
      projects: world
        .use(projects)
        .all()
        .filter((project) => project.company_id === company.id),
      assigned_user_ids: users,
      assigned_staff_ids: staff_users,
      users_assignable: all()
        .filter(({ role }) => role === 'client')
        .map(({ id, name, email }) => ({ id, name, email })),
      staff_assignable: getTeam().map(({ id, name, role }) => ({ id, name, role })),
    }
  }

  // A client gets the first company that lists them in `users`, and everyone else gets the
  // internal company. The error code tells the two cases apart when nothing is found.
  world.on('GET /api/my-company', () => {
    const isClient = currentSession.role === 'client'
    const company = isClient
      ? table.all().find(({ users }) => users.includes(currentSession.user.id))
      : getOwnCompany()
    if (!company)
      throw refuse(404, { error: isClient ? 'no_company_assigned' : 'no_internal_company' })
    return { company_id: company.id }
  })
  world.on('GET /api/companies', ({ query }) => ({
    companies: table
      .all()
      .filter(({ status }) => matchesFilter(query, 'status', status))
      .map(({ id, company_name, industry }) => ({
        id,
        name: company_name,
        company_name,
        industry,
      })),
  }))
  world.on('GET /api/companies/list', ({ query }) => {
    // Puts the internal company first and sorts the rest by name. If `one` is internal and `other`
    // isn't, 0 - 1 gives -1, so `one` comes first. Equal flags give 0, and then the names decide.
    const all = table
      .all()
      .toSorted(
        (one, other) =>
          other.is_internal - one.is_internal || one.company_name.localeCompare(other.company_name),
      )
    const matches = all.filter(
      ({ company_name, email, city, status, industry }) =>
        matchesSearch(query, company_name, email, city) &&
        matchesFilter(query, 'status', status) &&
        matchesFilter(query, 'industry', industry),
    )
    const { rows, pagination } = paginate(matches, query, 25)
    // Taken from all companies and not from the matches, so choosing one industry doesn't remove
    // the others from the choices. The empty array drops companies whose industry is null, and the
    // set removes duplicates.
    const industries = all.flatMap(({ industry }) => industry ?? [])
    return { data: rows, meta: pagination, industries: [...new Set(industries)].toSorted() }
  })
  world.on('GET /api/companies/:id', ({ params }) => getCompanyDetails(table.get(params.id)))
  world.on('POST /api/companies/with-profile', ({ json }) => {
    const input = json<Company & { creation_context: string }>()
    // The table only checks the email, so a missing name has to be refused here. The message is
    // listed under the name of its field.
    if (!input.company_name?.trim())
      throw refuse(422, { errors: { company_name: ['Company name is required.'] } })
    // `creation_context` isn't a field of a company, so it is dropped here. The company must be
    // added before the others are unmarked, because that step needs its id.
    const company = table.add(pickEditableCompanyFields(input))
    unmarkOtherInternalCompanies(company)
    const { id } = company
    // A `Response` is needed here to send the status 201 along with the data.
    return Response.json({ success: true, id, company: { id } }, { status: 201 })
  })
  world.on('POST /api/companies/:id/profile-json', ({ params, json }) => {
    // Only the fields in the request are passed on as changes. The returned record shows whether
    // the company is internal now, which the next step relies on.
    const company = table.change(params.id, pickEditableCompanyFields(json<Company>()))
    unmarkOtherInternalCompanies(company)
    return { success: true, company: getCompanyDetails(company).company }
  })
  world.on('POST /api/companies/:id/agent-settings', ({ params, json }) => {
    const { settings, default_quoting_permission } = json<Record<string, unknown>>()
    // The settings are an object in the request, but text fields of a company hold strings, so
    // they are stored as JSON.
    const company = table.change(params.id, {
      ai_agent_settings: JSON.stringify(settings),
      default_quoting_permission: String(default_quoting_permission),
    })
    return { success: true, company: getCompanyDetails(company).company }
  })
  world.on('POST /api/companies/:id/review-standards', ({ params, json }) => {
    const { review_standards, operating_jurisdictions } = json<Record<string, unknown>>()
    const company = table.change(params.id, {
      review_standards: JSON.stringify(review_standards),
      operating_jurisdictions: JSON.stringify(operating_jurisdictions),
    })
    return { success: true, company: getCompanyDetails(company).company }
  })

  /** Adds the routes for creating, changing and deleting records that belong to a company. */
  function registerCompanyRowRoutes<Row extends { id: number; company_id: number }>(
    path: string,
    rows: Table<Row>,
    toResponseFields: (row: Row) => object,
  ) {
    // A row is found by its id alone, so its company is compared with the one in the path too. The
    // path contains text, so '7' has to become 7 first. A row of another company gives a 404, as
    // if it didn't exist.
    const getRowOwnedByCompany = (params: { company: string; id: string }) => {
      const row = rows.get(params.id)
      if (row.company_id !== Number(params.company))
        throw refuse(404, 'This entry no longer exists.')
      return row
    }
    world.on(`POST /api/companies/:company/${path}`, ({ params, json }) => {
      // `company_id` comes last so that it replaces any value in the request. Getting the company
      // from the table also provides its id as a number.
      const input = { ...json<Row>(), company_id: table.get(params.company).id } as Partial<Row>
      return { success: true, ...toResponseFields(rows.add(input)) }
    })
    // The row's company is checked before the change is made, because the arguments are evaluated
    // from left to right.
    world.on(`PUT /api/companies/:company/${path}/:id`, ({ params, json }) => ({
      success: true,
      ...toResponseFields(
        rows.change(getRowOwnedByCompany(params).id, json<Row>() as Partial<Row>),
      ),
    }))
    world.on(`DELETE /api/companies/:company/${path}/:id`, ({ params }) => {
      rows.remove(getRowOwnedByCompany(params).id)
    })
  }
  // When one of these records is saved, the response contains only its id, and not the whole
  // record.
  registerCompanyRowRoutes('services', services, ({ id }) => ({ service: { id } }))
  registerCompanyRowRoutes('products', products, ({ id }) => ({ id }))
  registerCompanyRowRoutes('faqs', faqs, ({ id }) => ({ id }))
  registerCompanyRowRoutes('team-contacts', teamContacts, ({ id }) => ({ contact: { id } }))

  return { companies: table, services, products, faqs, teamContacts }
}

/**
 * Seasonal, unavailable and discontinued products count only towards the total. With one active
 * manual product, one active import and one discontinued import, the result is 3 in total, 2
 * active and 2 imported.
 */
export const getProductStats = (products: CompanyProduct[]) => ({
  total: products.length,
  active: products.filter(({ status }) => status === 'active').length,
  csv_imported: products.filter(({ source }) => source === 'csv_import').length,
})

/** Picks the values that are fields of a company, because the form can also send others. */
function pickEditableCompanyFields(input: Partial<Company>): Partial<Company> {
  // `relationship` and `parent_company_id` have to be removed by name, because they are in
  // `BLANK_COMPANY` and would pass the filter below.
  const { id: _, relationship: __, parent_company_id: ___, ...rest } = input
  // `BLANK_COMPANY` serves as the list of fields that can be saved, so a new field needs an entry
  // there. Null is kept, which lets a form clear a field.
  return Object.fromEntries(
    Object.entries(rest).filter(([name, value]) => name in BLANK_COMPANY && value !== undefined),
  )
}

/**
 * Takes the kind of record first and returns the check for it. A name of only spaces counts as
 * missing.
 */
const requireName =
  (item: string) =>
  (name: string | undefined): string | false =>
    !name?.trim() && `Give the ${item} a name.`

/**
 * Returns a function that converts the fields `names` of a record to numbers, because forms send
 * them as text.
 */
const createNumberConverter =
  <Row extends object>(...names: (keyof Row)[]) =>
  (row: Row): Row => {
    // '45.5' becomes 45.5. Empty text has to be handled separately, because `Number('')` is 0 and
    // a missing price would turn into a price of 0. The named fields should exist on the record,
    // which is why the blank records set them to null.
    const numbers = names.map((name) => {
      const value = row[name] as unknown
      return [name, value === null || value === '' ? null : Number(value)]
    })
    return { ...row, ...Object.fromEntries(numbers) }
  }

const BLANK_COMPANY: Partial<Company> = {
  ...(Object.fromEntries(TEXT_FIELDS.map((name) => [name, null])) as Partial<Company>),
  company_name: '',
  status: 'active',
  is_internal: 0,
  founded: null,
  employee_count: null,
  users: [],
  staff_users: [],
  relationship: 'client',
  parent_company_id: null,
}

/**
 * There is no `name` here, so a service that is added without one fails the check of its table.
 */
const BLANK_SERVICE: Partial<CompanyService> = {
  description: '',
  category: '',
  price_type: 'reference',
  price_min: null,
  price_max: null,
  unit: '',
  is_active: 1,
}

/**
 * The source 'manual' keeps products that are entered by hand out of the `csv_imported` count.
 */
const BLANK_PRODUCT: Partial<CompanyProduct> = {
  description: '',
  category: '',
  sku: '',
  price: null,
  price_range_min: null,
  price_range_max: null,
  unit: '',
  quoting_permission: 'quote_directly',
  status: 'active',
  source: 'manual',
}

const BLANK_CONTACT: Partial<TeamContact> = {
  role: '',
  handles: '',
  phone: '',
  email: '',
  source_id: null,
  source_type: null,
}

/**
 * Relies on the order of `PEOPLE`: the first entry becomes the owner and the second the crew lead.
 */
const [maya, tom] = PEOPLE

/**
 * The first two contacts are linked to users by `source_id`. The last one has no source, so its
 * own name and phone are all there is.
 */
const TEAM: Partial<TeamContact>[] = [
  {
    name: maya.name,
    role: 'Owner',
    handles: 'Quotes and complaints',
    phone: '(555) 010-0101',
    email: getEmployeeEmail(maya),
    source_id: maya.id,
    source_type: 'user',
  },
  {
    name: tom.name,
    role: 'Crew lead',
    handles: 'Appointments and the yard',
    email: getEmployeeEmail(tom),
    source_id: tom.id,
    source_type: 'user',
  },
  {
    name: 'Night desk',
    role: 'Answering service',
    handles: 'Storm damage',
    phone: '(555) 010-0199',
  },
]
