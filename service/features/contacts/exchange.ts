/*
 * Moves contacts in and out of the address book in two steps each, with a draft store in between.
 * An import preview reads a contact file or the Outlook list, marks rows as new, duplicate or
 * incomplete and returns a token; the save request then names rows by index. An export preview
 * collects people from contacts, leads or a research list, and its token with the chosen keys
 * leads to a CSV link, a list of emails or a set of leads. Rows stay in the drafts, so later
 * requests send only the token and a choice. Both import steps recognize duplicates by the same
 * identity key.
 */
import { extractFileText } from '../../company/extractFileText.ts'
import { parseCsvTableBelowTitle, buildCsvText } from '../../world/csv.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { createDraftStore } from '../../world/drafts.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import integrations from '../integrations/integrations.ts'
import leadTracker, { type Lead } from '../lead-tracker/leads.ts'
import marketPeople from '../market-intelligence/people.ts'
import contacts, {
  isValidOrEmptyEmail,
  matchesContactQuery,
  listAccessibleContacts,
  getContactName,
  type Contact,
} from './contacts.ts'

interface Import {
  visibility: Contact['visibility']
  rows: Person[]
  /**
   * Results of those rows of an import that were already saved. A repeated request doesn't save
   * them again.
   */
  results: Record<number, ImportResult>
}

interface ImportResult {
  status: 'saved' | 'duplicate'
  message: string
}

type Person = Pick<Contact, 'first_name' | 'last_name' | 'email' | 'company' | 'phone'> &
  Partial<Contact>

interface ExportRow {
  /**
   * Says where the person comes from, as in "contact:12" or "lead:7", so that a handoff can find
   * the record again. People from research bring their own key.
   */
  key: string
  name: string
  company: string
  email: string
  phone: string
  subscription_status: string
}

interface Filters {
  source: string
  email_only: boolean
  keys: string[]
  [filter: string]: unknown
}

interface Chosen {
  token: string
  keys: string[]
}

/** Endpoints for importing and exporting contacts. */
export default function contactExchange(world: World) {
  const currentSession = world.use(session)
  const contactTable = world.use(contacts)
  const { getService } = world.use(integrations)
  const { findLeads, leads, getOrCreateContact } = world.use(leadTracker)
  const imports = createDraftStore<Import>()
  const exports = createDraftStore<ExportRow[]>()
  const files = createDraftStore<File>()
  /**
   * Returns the identity keys of all existing contacts, to recognize duplicates in an import. It is
   * a set for fast lookups, because files and the address book can have thousands of entries.
   */
  const getExistingContactKeys = () =>
    new Set(
      contactTable
        .all()
        .flatMap((person) => [
          getContactIdentityKey(person),
          getContactIdentityKey({ ...person, email: '' }),
        ]),
    )

  const checkContactsForImport = (rows: Person[]) => {
    // The set holds two keys for a contact with an email address. Such a contact is also found by
    // a file row that has the same name, phone and company but no email address.
    const existingKeys = getExistingContactKeys()
    const before = new Set<string>()
    return rows.map((person, index) => {
      const { first_name, last_name, email, company } = person
      const identity = getContactIdentityKey(person)
      const isTwice = before.has(identity)
      // The identity is recorded before any check returns, so a later row with the same identity
      // counts as listed twice even if this one is incomplete.
      before.add(identity)
      const fields = { first_name, last_name, email, company }
      // The order of the checks decides which reason is shown. A row without a name is incomplete
      // even if its email address is already known. A last name alone is enough to pass.
      if (!first_name && !last_name)
        return { index, status: 'incomplete', reason: 'A name is missing.', fields }
      if (!isValidOrEmptyEmail(email))
        return { index, status: 'incomplete', reason: 'This isn’t an email address.', fields }
      if (existingKeys.has(identity))
        return { index, status: 'duplicate', reason: 'Already in your contacts.', fields }
      if (isTwice)
        return { index, status: 'duplicate', reason: 'Listed twice in this file.', fields }
      return { index, status: 'new', reason: '', fields }
    })
  }

  world.on('POST /api/contact-exchange/import-preview', async ({ form, files: sent }) => {
    // Company-wide visibility needs both the request for it and a role other than client. Any
    // other combination falls back to personal, without an error.
    const isForAll = form.get('visibility') === 'company' && currentSession.role !== 'client'
    const visibility = isForAll ? 'company' : 'personal'
    const rows =
      form.get('source') === 'outlook'
        ? getOutlookContacts()
        : await parseContactFile(sent('file')[0])
    const token = imports.add({ visibility, rows, results: {} })
    return { token, rows: checkContactsForImport(rows) }
  })
  const getOutlookContacts = () => {
    if (!getService('outlook_email')['contacts_access'])
      throw refuse(422, 'Enable Microsoft contact access first.')
    return OUTLOOK
  }
  world.on('POST /api/contact-exchange/import-save', ({ json }) => {
    const { token, indices = [] } = json<{ token: string; indices: number[] }>()
    // The results object belongs to the draft and is filled in place below, which is how a second
    // request with the same token knows the rows that are done.
    const { visibility, rows, results } = imports.get(token)
    // Checked before the loop, so a request with six indices saves nothing at all.
    if (indices.length > 5) throw refuse(422, 'Save five contacts at a time.')
    const existingKeys = getExistingContactKeys()
    for (const index of indices) {
      const person = rows[index]
      if (!person || results[index]) continue
      if (existingKeys.has(getContactIdentityKey(person)))
        results[index] = { status: 'duplicate', message: 'Already in your contacts.' }
      else {
        // The fields after the spread win over those in the row, so the visibility comes from the
        // preview and the owner is the user who saves.
        contactTable.add({
          ...person,
          visibility,
          source: 'import',
          owner_id: currentSession.user.id,
        })
        // Two equal rows in one request must not both be saved. The set was built before the loop,
        // so it has to learn about the contact added just now.
        existingKeys.add(getContactIdentityKey(person))
        results[index] = { status: 'saved', message: 'Saved' }
      }
    }
    return { results: Object.fromEntries(indices.map((index) => [index, results[index]])) }
  })
  world.on('GET /contacts/import/template', () =>
    createDownloadResponse(
      new File([buildCsvText([TEMPLATE, EXAMPLE])], 'quorvin-contacts.csv', { type: 'text/csv' }),
    ),
  )

  const findPeopleToExport = (filters: Partial<Filters>): ExportRow[] => {
    // Only string filters go into the query. The email_only flag and the keys array are left out,
    // because URLSearchParams would turn them into text.
    const texts = Object.entries(filters).filter(([, value]) => typeof value === 'string')
    const query = new URLSearchParams(Object.fromEntries(texts) as Record<string, string>)
    if (filters.source === 'research')
      return world
        .use(marketPeople)
        .getPeopleInList(filters['job_id'])
        .map((person) => ({
          ...person,
          subscription_status: 'unknown',
        }))
    if (filters.source !== 'leads')
      return listAccessibleContacts(world)
        .filter((row) => matchesContactQuery(row, query))
        .map((contact) => ({
          ...contact,
          key: `contact:${contact.id}`,
          name: getContactName(contact),
          subscription_status: contact.status === 'inactive' ? 'opted_out' : 'unknown',
        }))
    // Without a stage, leads in every stage are kept. The keys filter below is similar: no keys
    // means all leads, whereas an empty array means none.
    const stage = query.get('stage')
    return findLeads(query)
      .filter((lead) => !stage || lead.stage === stage)
      .map((lead) => ({
        ...lead,
        key: `lead:${lead.id}`,
        name: lead.contact_name || lead.title,
        subscription_status: 'unknown',
      }))
      .filter(({ key }) => filters.keys?.includes(key) ?? true)
  }
  const previewContactExport = (filters: Partial<Filters>) => {
    const rows = findPeopleToExport(filters)
      .filter(({ email }) => email || !filters.email_only)
      .map(({ key, name, company, email, phone, subscription_status }) => ({
        key,
        name,
        company,
        email,
        phone,
        subscription_status,
      }))
    return { token: exports.add(rows), rows, count: rows.length, crm_available: true }
  }
  world.on('POST /api/contact-exchange/export-preview', ({ json }) =>
    previewContactExport(json<Filters>()),
  )
  const getSelectedExportRows = ({ token, keys = [] }: Partial<Chosen>) => {
    // Keys that weren't in the preview are ignored, and the rows keep the preview's order rather
    // than the order of the keys.
    const rows = exports.get(token).filter(({ key }) => keys.includes(key))
    if (rows.length === 0) throw refuse(422, 'Choose at least one person.')
    return rows
  }
  const createContactsExportLink = (choice: Partial<Chosen>) => {
    const rows = getSelectedExportRows(choice).map((row) => [
      row.name,
      row.company,
      row.email,
      row.phone,
    ])
    const text = buildCsvText([['Name', 'Company', 'Email', 'Phone'], ...rows])
    const token = files.add(new File([text], 'contacts.csv', { type: 'text/csv' }))
    return { url: `/api/contact-exchange/download/${token}` }
  }
  world.on('POST /api/contact-exchange/export-link', ({ json }) =>
    createContactsExportLink(json<Chosen>()),
  )
  world.on('GET /api/contact-exchange/download/:token', ({ params }) =>
    createDownloadResponse(files.get(params.token)),
  )
  // An empty address becomes an empty array, which flatMap drops. People who opted out are left
  // out too, so the list can be shorter than the selection.
  world.on('POST /api/contact-exchange/copy-emails', ({ json }) => ({
    emails: getSelectedExportRows(json<Chosen>())
      .filter(({ subscription_status }) => subscription_status !== 'opted_out')
      .flatMap(({ email }) => email || []),
  }))
  world.on('POST /api/contact-exchange/handoff', ({ json }) => {
    const rows = getSelectedExportRows(json<Chosen>())
    if (rows.length > 25) throw refuse(422, 'Choose up to 25 people.')
    return { results: rows.map(getOrCreateLead) }
  })
  /** Creates a lead for a person, unless there already is one. */
  const getOrCreateLead = ({ key, name, company, email, phone }: ExportRow) => {
    const [kind, id] = key.split(':')
    const person = kind === 'contact' ? contactTable.get(id) : null
    // A contact is matched by its id, so renaming it doesn't lead to a second lead. Without a
    // contact, both the name and the company have to be equal.
    const isLeadOfPerson = (lead: Lead) =>
      person
        ? lead.contact_id === person.id
        : lead.contact_name === name && lead.company === company
    const found =
      kind === 'lead'
        ? leads.get(id)
        : leads.all().find((lead) => !lead.deleted_at && isLeadOfPerson(lead))
    const lead =
      found ??
      leads.add({
        title: name || company || email,
        contact_name: name,
        company,
        email,
        phone,
        contact_id: person?.id ?? null,
      })
    // A lead without a contact, new or old, gets linked to one here. It is read again afterwards,
    // so that the returned revision is the one after this change.
    if (!lead.contact_id) leads.change(lead.id, { contact_id: getOrCreateContact(lead) })
    const { id: lead_id, revision } = leads.get(lead.id)
    const message = found ? 'Already a lead, ready to send.' : 'Saved as a lead, ready to send.'
    return { name: name || company || email, message, status: 'prepared', lead_id, revision }
  }
  return { previewExport: previewContactExport, createExportLink: createContactsExportLink }
}

/**
 * Returns a key to recognize the same person in another list: the email address, or else all other
 * fields.
 */
const getContactIdentityKey = ({ first_name, last_name, email, phone, company }: Person) =>
  (email || [first_name, last_name, phone, company].join(' ')).toLowerCase()

async function parseContactFile(file: File | undefined): Promise<Person[]> {
  if (!file) throw refuse(422, 'Choose a contact file first.')
  // Accepts a row as the headings once it has one of these names. A last name or phone column
  // alone isn't enough.
  const { rows } = parseCsvTableBelowTitle(await extractFileText(file), (names) =>
    ['name', 'first name', 'given name', ...EMAILS].some((it) => names.includes(it)),
  )
  if (rows.length === 0) throw refuse(422, 'There are no contacts in this file.')
  return rows.map((row) => {
    const getFirstFilledCell = (...columnNames: string[]) =>
      columnNames.map((name) => row[name]).find(Boolean) ?? ''
    // Picks one address for the whole row, so that a street from one address isn't mixed with a
    // city from another. With only "home city" filled, the prefix is "home ", and the cells read
    // are "home street", "home city" and so on. If no prefixed address has a street or city, the
    // columns without a prefix are used.
    const place = ADDRESS_PREFIXES.find((it) => row[`${it}street`] || row[`${it}city`]) ?? ''
    const getAddressCell = (...names: string[]) =>
      getFirstFilledCell(...names.map((name) => place + name))
    const names = [
      getFirstFilledCell('first name', 'given name'),
      getFirstFilledCell('last name', 'family name', 'surname'),
    ]
    // If a file has no columns for the first and last name, split the full name. Contact lists that
    // this app exports have it in a single column.
    const [first_name = '', ...lastNameParts] = names.some(Boolean)
      ? names
      : getFirstFilledCell('name').split(/\s+/)
    // Missing columns give empty strings. A full name such as "Ada Mary Fenwick" was split into
    // the first name "Ada" and the rest, which is joined again as "Mary Fenwick".
    return {
      first_name,
      last_name: lastNameParts.join(' '),
      email: getFirstFilledCell(...EMAILS),
      phone: getFirstFilledCell(...PHONES),
      company: getFirstFilledCell('company', 'organization name', 'organization 1 - name'),
      job_title: getFirstFilledCell('job title', 'organization title', 'organization 1 - title'),
      address_line1: getAddressCell('street', 'address'),
      city: getAddressCell('city'),
      state: getAddressCell('state', 'region'),
      zip: getAddressCell('postal code', 'zip'),
      country: getAddressCell('country', 'country/region'),
      notes: getFirstFilledCell('notes'),
    }
  })
}

const EMAILS = ['email', 'e-mail', 'email address', 'e-mail address', 'e-mail 1 - value']
/**
 * The first filled column wins, so a mobile number is used only if the general phone columns are
 * empty. Other numbers in the row aren't kept.
 */
const PHONES = [
  ...['phone', 'phone number', 'telephone', 'phone 1 - value'],
  ...['mobile', 'mobile phone', 'business phone', 'home phone'],
]
/**
 * Prefixes of the column headings for postal addresses, as in "home city". A person can have
 * several addresses.
 */
const ADDRESS_PREFIXES = ['address 1 - ', 'business ', 'home ']

const TEMPLATE = ['First name', 'Last name', 'Email', 'Phone', 'Company']
const EXAMPLE = ['Ada', 'Fenwick', 'ada@fenwick.example', '(555) 010-0700', 'Fenwick & Sons']

/**
 * These rows pass through the same checks as a file. The last has no name, so the preview marks it
 * as incomplete.
 */
const OUTLOOK: Person[] = [
  {
    first_name: 'Ada',
    last_name: 'Fenwick',
    email: 'ada@fenwick.example',
    phone: '(555) 010-0700',
    company: 'Fenwick & Sons',
  },
  {
    first_name: 'Joan',
    last_name: 'Milton',
    email: 'joan@miltonbakery.example',
    phone: '',
    company: 'Milton Bakery',
  },
  { first_name: '', last_name: '', email: 'info@slateworks.example', phone: '', company: '' },
]
