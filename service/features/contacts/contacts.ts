/*
 * Keeps the address book and serves it over HTTP, from listing and saving to sharing and merging.
 * Access isn't stored: `toContactRow` derives it from the session, the owner and the visibility,
 * and endpoints for a single contact check it through `getVisibleContact` or `getEditableContact`
 * before they go on. Sharing and merging also compare what the client last saw with the current
 * state, and refuse outdated requests. A merge takes two requests, a preview and a confirmation,
 * which both compute their result with `getContactMergePreview`. The functions for listing and
 * filtering are exported, so that other features can apply the same rules.
 */
import { ACCOUNT } from '../../company/company.ts'
import { formatLocalSqlDateTime } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import companies from '../companies/companies.ts'
import dashboard from '../home/dashboard.ts'
import integrations from '../integrations/integrations.ts'
import leadTracker from '../lead-tracker/leads.ts'
import serviceRequests from '../service-requests/requests.ts'
import people from '../users/people.ts'
import { CONTACTS } from './sample.ts'

export interface Contact {
  id: number
  /**
   * A merge compares this number to notice that a contact has changed since the preview. The table
   * is created with `revision: true` for it.
   */
  revision: number
  first_name: string
  last_name: string
  job_title: string
  /** The name of the contact's company, which may not have a record here. */
  company: string
  email: string
  phone: string
  additional_emails: Labelled[]
  additional_phones: Labelled[]
  address_line1: string
  address_line2: string
  city: string
  state: string
  zip: string
  country: string
  type: 'client' | 'lead' | 'vendor' | 'partner' | 'personal' | 'other'
  status: 'active' | 'inactive'
  /**
   * With “company”, team members can see and edit the contact. With “personal”, it's limited to
   * the owner, the users in `shared_with`, and administrators unless the owner is a client.
   */
  visibility: 'personal' | 'company'
  owner_id: number
  /** Users with whom the owner has shared a personal contact. */
  shared_with: number[]
  notes: string
  /** How the contact was added to the address book, such as "phone" for a call. */
  source: string
  /**
   * Companies that the contact works for, and the contact's role there. Only includes companies
   * with their own record.
   */
  company_links: { company_id: number; role: string }[]
  last_contact_at: string | null
  created_at: string
}

interface Labelled {
  label: string
  value: string
}

/** Endpoints for the address book, which has shared contacts of the company and personal ones. */
export default function contacts(world: World): Table<Contact> {
  const currentSession = world.use(session)
  const { companies: companyTable } = world.use(companies)
  const table = world.table<Contact>({
    item: 'contact',
    revision: true,
    // Being a function, this creates new lists on each call and reads the user who is signed in at
    // that moment, rather than the one at startup.
    blank: () => ({ ...createDefaultContactFields(), owner_id: currentSession.user.id }),
    sample: CONTACTS,
    // A contact that only has a company or an email has an empty name here, so it comes before the
    // named ones.
    sort: (a, b) => getContactName(a).localeCompare(getContactName(b)),
    check: {
      // A check gives false for valid input, and a message otherwise. Any one of the four fields
      // is enough here, which is more lenient than `validateAndNormalizeContact`, where forms must
      // have a first name.
      first_name: (name, { last_name, company, email }) =>
        !(name || last_name || company || email) && 'First name is required.',
      email: (email) => !isValidOrEmptyEmail(email ?? '') && 'This isn’t an email address.',
    },
  })

  const getStaff = () =>
    world
      .use(people)
      .getTeam()
      .map(({ id, name, role, email }) => ({ id, display_name: name, role, email }))
  const getContactRow = (contact: Contact) => toContactRow(world, contact)
  /** Returns a contact that the signed-in user can see. Throws for others. */
  const getVisibleContact = (id: string) => {
    const row = getContactRow(table.get(id))
    if (!row.access_relationship) throw refuse(404, 'This contact no longer exists.')
    return row
  }
  // Checks visibility first, so a contact that the user can't see gives a 404. The 403 is left for
  // contacts that are merely shared with them.
  const getEditableContact = (id: string) => {
    const row = getVisibleContact(id)
    if (!row.can_edit) throw refuse(403, 'You can read this contact, but not change it.')
    return row
  }

  world.on('GET /api/contacts/list', ({ query }) => {
    const rows = listAccessibleContacts(world)
    const found = rows.filter((row) => matchesContactQuery(row, query))
    // Counts over all rows that the user can see, not just the ones found, so the numbers stay the
    // same while they search or filter.
    const counts = Object.entries(SCOPES).map(([scope, isIn]) => [scope, rows.filter(isIn).length])
    const page = paginate(found, query, 25)
    const stats = { total: rows.length, ...Object.fromEntries(counts) }
    return { data: page.rows, meta: { ...page.pagination, stats } }
  })
  world.on('GET /api/contacts/staff', ({ query }) => {
    if (currentSession.role === 'client')
      throw refuse(403, 'Only team members can see the staff directory.')
    return {
      staff: getStaff()
        .map((person) => ({ ...person, title: null, company: ACCOUNT.name, work_phone: null }))
        .filter(({ display_name, email }) => matchesSearch(query, display_name, email)),
    }
  })
  // Cuts the list to 20 after the search, so companies further down can only be reached with a
  // narrower search.
  world.on('GET /api/contacts/company-options', ({ query }) => ({
    companies: companyTable
      .all()
      .filter(({ company_name }) => matchesSearch(query, company_name))
      .slice(0, 20)
      .map(({ id, company_name }) => ({ id, company_name })),
  }))

  world.on('GET /api/contacts/:id/full', ({ params }) => {
    const contact = getVisibleContact(params.id)
    const leads = world.use(leadTracker).leads.all()
    // No id connects a contact to a request, so the first request with the same source and phone
    // is taken. Without a match, `original_request` is undefined.
    const request = world
      .use(serviceRequests)
      .all()
      .find(
        ({ source, client_phone }) => source === contact.source && client_phone === contact.phone,
      )
    // Managing access is stricter than editing: a staff member can edit a colleague's company
    // contact, but can only manage access to their own.
    return {
      contact,
      can_edit: contact.can_edit,
      can_manage_access:
        contact.can_edit &&
        (currentSession.role !== 'staff' || contact.owner_id === getCurrentUserId()),
      company_relationships: contact.company_links.map(({ company_id, role }) => ({
        company_id,
        company_name: companyTable.find(company_id)?.company_name,
        role,
        handles: null,
      })),
      lead_sources: leads
        .filter(({ contact_id, deleted_at }) => contact_id === contact.id && !deleted_at)
        .map(({ id, title, saved_lists }) => ({
          id,
          title,
          created_with_lead: contact.source === 'lead',
          lists: saved_lists,
        })),
      original_request: request && {
        id: request.id,
        subject: request.subject,
        source: request.source,
      },
    }
  })
  // Reads the session on each call, so it follows a change of user. Handlers above can use it
  // because they only run once requests arrive.
  const getCurrentUserId = () => currentSession.user.id

  // Prepares form input for the table. The result has the complete list of company links, because
  // that list replaces the stored one: a new contact starts with an empty list, and an edit passes
  // the current links.
  const validateAndNormalizeContact = (
    input: Partial<Contact> & { connect_company_id?: number },
    links: Links,
  ) => {
    // Takes out the id of the company to connect, which isn't a field of a contact and would
    // otherwise be saved with the others.
    const { connect_company_id, ...fields } = input
    const company = connect_company_id && companyTable.get(connect_company_id)
    // A company that is already linked isn't added again. Its role stays as it was, even if the
    // form has another job title.
    const isLinked = links.some(({ company_id }) => company_id === connect_company_id)
    if (!fields.first_name?.trim())
      throw refuse(422, { errors: { first_name: ['First name is required.'] } })
    // Later parts override earlier ones. A client's contact is therefore personal whatever the
    // form says, and links sent by the form give way to the ones computed here.
    return {
      // Forms send null for empty fields, but the service stores empty strings.
      ...(Object.fromEntries(
        Object.entries(fields).map(([name, value]) => [name, value ?? '']),
      ) as Partial<Contact>),
      ...(currentSession.role === 'client' && { visibility: 'personal' as const }),
      company_links:
        company && !isLinked
          ? [...links, { company_id: company.id, role: fields.job_title ?? '' }]
          : links,
    }
  }
  world.on('POST /api/contacts/create', ({ json }) => {
    // The owner comes after the form's fields, so an owner in the input has no effect on a new
    // contact.
    const { id } = table.add({
      ...validateAndNormalizeContact(json<Contact>(), []),
      owner_id: getCurrentUserId(),
    })
    return { success: true, contact_id: id }
  })
  world.on('POST /api/contacts/:id/save-json', ({ params, json }) => {
    const { id, company_links } = getEditableContact(params.id)
    table.change(id, validateAndNormalizeContact(json<Contact>(), company_links))
    return { success: true, contact_id: id }
  })
  // Archiving takes the contact out of the table, rather than setting its status to “inactive”.
  world.on('POST /api/contacts/:id/archive-json', ({ params }) =>
    table.remove(getEditableContact(params.id).id),
  )

  world.on('GET /api/contacts/share-candidates', () => ({
    users: getStaff().filter(({ id }) => id !== getCurrentUserId()),
  }))
  world.on('GET /api/contacts/:id/shares', ({ params }) => ({
    shares: getEditableContact(params.id).shared_with.map((id) => ({ id })),
  }))
  world.on('POST /api/contacts/:id/shares', ({ params, json }) => {
    const { id, shared_with } = getEditableContact(params.id)
    const { user_ids = [], expected_user_ids } = json<Shares>()
    // Sorts a copy, so the stored order stays as it is. The comparison is needed because the
    // default order is by text, which would put 10 before 2.
    const current = shared_with.toSorted((a, b) => a - b)
    // The client has to send the ids that it saw in ascending order, as [2, 10] and not [10, 2].
    // For a contact that isn't shared yet, it must send an empty list, since a missing one doesn't
    // match either.
    if (JSON.stringify(expected_user_ids) !== JSON.stringify(current))
      throw refuse(
        409,
        'Someone else has changed the sharing since you opened it. Open it again to see who has access.',
      )
    // Replaces the whole list, so a request without `user_ids` ends all sharing.
    table.change(id, { shared_with: user_ids })
    return { success: true, notification_warning: false }
  })

  world.on('POST /api/contacts/:id/merge', ({ params, json }) => {
    const { duplicate_id, confirmed, survivor_updated_at, duplicate_updated_at } = json<Merge>()
    const survivor = getEditableContact(params.id)
    // The duplicate must be editable too, because the merge removes it.
    const duplicate = getEditableContact(String(duplicate_id))
    if (survivor.id === duplicate.id) throw refuse(422, 'A contact can’t be merged with itself.')
    // The remaining properties are the additional emails and phones and the company links. They
    // are complete lists, ready to replace the survivor's.
    const { filled, conflicts, ...lists } = getContactMergePreview(survivor, duplicate)
    const versions = {
      survivor_updated_at: formatContactVersion(survivor),
      duplicate_updated_at: formatContactVersion(duplicate),
    }
    // Returns before anything is changed. The client has to send the two versions back when it
    // confirms.
    if (!confirmed)
      return {
        preview: {
          ...versions,
          survivor_name: getContactName(survivor) || survivor.company,
          duplicate_name: getContactName(duplicate) || duplicate.company,
          filled_fields: filled,
          conflicts: conflicts.map((field) => ({
            field,
            resolution: BOTH_KEPT.has(field) ? 'both are kept' : 'the kept contact’s stays',
          })),
        },
      }
    // This also refuses a confirmation without a preview, because it has no versions that could
    // match.
    if (
      versions.survivor_updated_at !== survivor_updated_at ||
      versions.duplicate_updated_at !== duplicate_updated_at
    )
      throw refuse(409, 'One of them has changed since the preview. Go back and review them again.')
    // Notes that are the same in both are kept once, and empty ones are dropped. Different notes
    // are joined with a blank line between them, the survivor's first.
    const notes = [...new Set([survivor.notes, duplicate.notes])].filter(Boolean).join('\n\n')
    table.change(survivor.id, {
      ...Object.fromEntries(filled.map((field) => [field, duplicate[field]])),
      ...lists,
      notes,
    })
    // Points the duplicate's leads to the survivor before the duplicate is removed, so that they
    // don't refer to a contact that is gone.
    const { leads } = world.use(leadTracker)
    for (const lead of leads.all())
      if (lead.contact_id === duplicate.id) leads.change(lead.id, { contact_id: survivor.id })
    table.remove(duplicate.id)
    return { success: true, message: 'The two contacts have been merged.' }
  })

  // Registers a function rather than numbers, so the section counts what the user who is signed in
  // at the time of the call can see.
  world.use(dashboard).registerSection('contacts_crm', () => {
    const { getService, isConnected } = world.use(integrations)
    const all = listAccessibleContacts(world)
    const countContactsOfType = (type: Contact['type']) =>
      all.filter((contact) => contact.type === type).length
    return {
      stats: {
        total: all.length,
        lead: countContactsOfType('lead'),
        client: countContactsOfType('client'),
      },
      crm_connections: ['jobnimbus', 'hubspot'].filter(isConnected).map((key) => ({
        key,
        name: getService(key).name,
        status: 'connected',
        scope: getService(key).scope,
      })),
      can_search_staff: currentSession.role !== 'client',
    }
  })
  return table
}

/**
 * Returns whether a text is an email address. An empty text is valid, because contacts don't need
 * an address.
 */
export const isValidOrEmptyEmail = (email: string): boolean => !email || /^\S+@\S+$/.test(email)

type Links = Contact['company_links']

interface Shares {
  user_ids: number[]
  expected_user_ids: number[]
}

/**
 * A request for a preview only needs `duplicate_id`. The two versions matter once `confirmed` is
 * set.
 */
interface Merge {
  duplicate_id: number
  confirmed: boolean
  survivor_updated_at: string
  duplicate_updated_at: string
}

/** Returns all contacts that the signed-in user can see, and whether they can edit them. */
export function listAccessibleContacts(world: World): ContactRow[] {
  return world
    .use(contacts)
    .all()
    .map((contact) => toContactRow(world, contact))
    .filter((row) => row.access_relationship)
}

/** Returns whether a contact matches the filters with which contacts are listed or exported. */
export const matchesContactQuery = (row: ContactRow, query: URLSearchParams): boolean =>
  (SCOPES[query.get('scope') ?? '']?.(row) ?? true) &&
  matchesFilter(query, 'type', row.type) &&
  matchesSearch(query, getContactName(row), row.email, row.company, row.phone)

/**
 * Derived from the function, so a field that is added to the rows there needs no second
 * declaration.
 */
export type ContactRow = ReturnType<typeof toContactRow>

/**
 * Used both to filter by the `scope` parameter and to count. A scope that isn't listed, such as
 * “all”, lets every row through. Scopes can overlap: a company contact that the user owns is in
 * “mine” and in “company”.
 */
const SCOPES: Record<string, (row: ContactRow) => boolean> = {
  mine: (row) => row.access_relationship === 'owner',
  company: (row) => row.visibility === 'company',
  shared: (row) => row.access_relationship === 'shared',
}

/**
 * Everyone who can see a contact can also edit it, except users with whom it's merely shared.
 */
function toContactRow(world: World, contact: Contact) {
  const access_relationship = getContactAccessReason(world, contact)
  return {
    ...contact,
    access_relationship,
    owner_name: world.use(people).getName(contact.owner_id),
    can_edit: access_relationship !== null && access_relationship !== 'shared',
  }
}

/**
 * Returns how the signed-in user has access to a contact, such as "owner" or "company". Null if
 * they can't see it.
 */
function getContactAccessReason(world: World, { owner_id, visibility, shared_with }: Contact) {
  // The first rule that applies wins, so their order matters. Ownership comes before the check for
  // clients, because clients can see their own contacts and no others.
  const { user, role } = world.use(session)
  if (owner_id === user.id) return 'owner'
  if (role === 'client') return null
  if (visibility === 'company') return 'company'
  // Comes before the rule for administrators, so an administrator with whom a contact is shared
  // counts as “shared” and can read it, but not edit it.
  if (shared_with.includes(user.id)) return 'shared'
  // Personal contacts of clients are hidden from administrators as well. An owner without a login
  // doesn't count as a client.
  const isOfClient = world.use(people).logins.find(owner_id)?.role === 'client'
  return role !== 'staff' && !isOfClient ? 'administrator' : null
}

/**
 * Trimming removes the space that an empty first or last name would leave. The result is empty if
 * both are, and the merge preview then shows the company instead.
 */
export const getContactName = ({
  first_name,
  last_name,
}: Pick<Contact, 'first_name' | 'last_name'>) => `${first_name} ${last_name}`.trim()

const formatContactVersion = ({ revision }: Contact) => `version ${revision}`

const ADDRESS_FIELDS = [
  'address_line1',
  'address_line2',
  'city',
  'state',
  'zip',
  'country',
] as const
/**
 * First and last names aren't in this list, so the survivor's stay and the preview doesn't report
 * a difference between them.
 */
const MERGED_FIELDS = [
  'job_title',
  'company',
  'email',
  'phone',
  ...ADDRESS_FIELDS,
  'notes',
] as const
/**
 * Only affects the wording of the preview. The values are actually kept by joining the notes and
 * by adding to the additional emails and phones.
 */
const BOTH_KEPT = new Set<string>(['email', 'phone', 'notes'])

/**
 * Returns which values of a duplicate are added to the remaining contact when the two are merged.
 * Parts of two postal addresses are never combined.
 */
function getContactMergePreview(survivor: Contact, duplicate: Contact) {
  // An empty value in the duplicate doesn't count as different, so it can neither fill a field nor
  // cause a conflict.
  const hasDifferentValueInDuplicate = (field: (typeof MERGED_FIELDS)[number]) =>
    Boolean(duplicate[field]) && duplicate[field] !== survivor[field]
  // One address field that is filled in both and differs is enough. With “9 Hill Street” and “4
  // Quay Road”, the survivor's empty city stays empty too, whereas with equal streets it would be
  // filled from the duplicate.
  const isElsewhere = ADDRESS_FIELDS.some(
    (field) => survivor[field] && hasDifferentValueInDuplicate(field),
  )
  const filled = MERGED_FIELDS.filter(
    (field) =>
      hasDifferentValueInDuplicate(field) &&
      !survivor[field] &&
      !(isElsewhere && ADDRESS_FIELDS.some((it) => it === field)),
  )
  // Includes address parts that were held back because the addresses differ, even where the
  // survivor's field is empty, so the preview mentions them.
  const conflicts = MERGED_FIELDS.filter(
    (field) => hasDifferentValueInDuplicate(field) && !filled.includes(field),
  )
  // If the survivor has 555-0100 and the duplicate has 555-0101 with 555-0102 as an additional
  // phone, the result is 555-0101, labelled “Other”, followed by 555-0102.
  const mergeAdditionalEmailsOrPhones = (
    field: 'email' | 'phone',
    own: Labelled[],
    duplicateItems: Labelled[],
  ) => {
    // The duplicate's main value is only added here if it's in conflict. If it filled an empty
    // field instead, it has become the survivor's main value and needs no second place.
    const conflictingItems = conflicts.includes(field)
      ? [{ label: 'Other', value: duplicate[field] }]
      : []
    // Compares by value alone, so a number that the survivor already has isn't added again under
    // another label.
    const existingValues = new Set([survivor[field], ...own.map(({ value }) => value)])
    return [
      ...own,
      ...[...conflictingItems, ...duplicateItems].filter(({ value }) => !existingValues.has(value)),
    ]
  }
  // For a company that both are linked to, the survivor's link and role are kept.
  const links = survivor.company_links
  return {
    filled,
    conflicts,
    additional_emails: mergeAdditionalEmailsOrPhones(
      'email',
      survivor.additional_emails,
      duplicate.additional_emails,
    ),
    additional_phones: mergeAdditionalEmailsOrPhones(
      'phone',
      survivor.additional_phones,
      duplicate.additional_phones,
    ),
    company_links: [
      ...links,
      ...duplicate.company_links.filter(
        ({ company_id: id }) => !links.some(({ company_id }) => company_id === id),
      ),
    ],
  }
}

/**
 * Empty texts are empty strings rather than null, in line with what `validateAndNormalizeContact`
 * saves. The creation time is read on each call.
 */
const createDefaultContactFields = (): Partial<Contact> => ({
  first_name: '',
  last_name: '',
  job_title: '',
  company: '',
  email: '',
  phone: '',
  additional_emails: [],
  additional_phones: [],
  address_line1: '',
  address_line2: '',
  city: '',
  state: '',
  zip: '',
  country: '',
  type: 'client',
  status: 'active',
  visibility: 'company',
  shared_with: [],
  notes: '',
  source: 'manual',
  company_links: [],
  last_contact_at: null,
  created_at: formatLocalSqlDateTime(),
})
