/*
 * Manages the people listed at saved businesses and turns them into contacts and leads. People
 * have no table of their own: they are stored in `team_members` of a business, so a change writes
 * the whole list back. For a handoff, the GET route proposes contact fields with a fingerprint,
 * and the POST route uses them to save a contact, a lead, or both with a link between them.
 * Searching for people adds to the list, while revealing details and accepting a match update one
 * person, with phone numbers arriving later through a run.
 */
import { toArrayOrEmpty } from '../../../src/lib/read.ts'
import { parseJsonList } from '../../../src/panels/market-intelligence/records.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import contacts, { getContactName } from '../contacts/contacts.ts'
import leadTracker from '../lead-tracker/leads.ts'
import marketIntelligence, { type SavedBusiness } from './businesses.ts'
import type { Person } from './records.ts'
import marketRuns from './runs.ts'
import { getCompanyDetails, fillMissingFields, createSamplePerson } from './town.ts'

/**
 * The target decides which fields count: "lead" reads `fields` and `expected_revision`, while the
 * other two read `person_key`, `fields` and `fingerprint`. "lead_contact" creates a lead if there
 * is none, but doesn't apply `fields` to it.
 */
interface Handoff {
  target: 'lead' | 'contact' | 'lead_contact'
  person_key: string
  fields: string[]
  expected_revision: number
  fingerprint: string
}

interface RevealRequest {
  first_name: string
  last_name: string
  apollo_id: string
  reveal_phone: boolean
  recheck: boolean
}

/**
 * The key is calculated, not stored, so a person known only by name gets a different key once a
 * LinkedIn address or Apollo id is added. `||` also skips empty strings. People without ids who
 * share a name share a key too.
 */
const getPersonKey = ({ apollo_id, linkedin, name }: Person) => apollo_id || linkedin || name || ''

/** Returns the people who work at a business. In some records, this list is stored as JSON text. */
const getTeamMembers = ({ team_members }: SavedBusiness) =>
  toArrayOrEmpty<Person>(parseJsonList(team_members))

/** Endpoints for finding, researching and saving people who work at the businesses in a list. */
export default function marketPeople(world: World) {
  const { lists, findBusiness, changeBusiness } = world.use(marketIntelligence)
  const runs = world.use(marketRuns)
  const currentSession = world.use(session)
  const contactTable = world.use(contacts)
  const { leads } = world.use(leadTracker)
  const getPeopleAtBusiness = (businessId: unknown) =>
    getTeamMembers(findBusiness(businessId).business)
  // Reads the current list on each call, so several changes in a row add up. Everyone with the
  // same key is changed, and an unknown key changes nobody.
  const changePersonAtBusiness = (businessId: unknown, key: string, changes: Partial<Person>) =>
    changeBusiness(businessId, {
      team_members: getPeopleAtBusiness(businessId).map((person) =>
        getPersonKey(person) === key ? { ...person, ...changes } : person,
      ),
    })

  const getSavedLead = ({ saved_lead_id }: SavedBusiness) =>
    (saved_lead_id && leads.find(saved_lead_id)) || null
  const toLeadFields = (business: SavedBusiness) => ({
    title: business.name ?? '',
    company: business.name ?? '',
    email: business.email ?? '',
    phone: business.phone ?? '',
  })
  const getContactProposal = (business: SavedBusiness, person: Person) => {
    // Everything after the first word counts as the last name: "Dr. Ada Mae Corner" becomes "Ada"
    // and "Mae Corner".
    const [first_name = '', ...lastNameParts] = (person.name ?? '').replace(/^Dr\. /, '').split(' ')
    const fields = {
      first_name,
      last_name: lastNameParts.join(' '),
      job_title: person.title ?? '',
      company: business.name ?? '',
      email: person.email ?? '',
      phone: person.phone ?? '',
    }
    // Only the name decides whether a contact already exists; the email address and company aren't
    // compared. The first match wins.
    const current =
      contactTable
        .all()
        .find((contact) => getContactName(contact) === `${first_name} ${fields.last_name}`) ?? null
    // Changes when the proposed fields change, when the matching contact gets a new revision, and
    // when such a contact appears or disappears. Without a contact, the second entry is `null` in
    // the JSON text.
    const fingerprint = JSON.stringify([fields, current?.revision])
    return {
      key: getPersonKey(person),
      name: person.name ?? '',
      fields,
      current,
      can_edit: true,
      fingerprint,
    }
  }

  world.on('GET /api/mi/results/:id/handoff', ({ params }) => {
    const { business } = findBusiness(params.id)
    const lead = getSavedLead(business)
    // The main contact of the lead is usually among the linked contacts as well, so the ids are
    // merged without duplicates: main contact 7 and linked contacts 7 and 9 give 7 and 9.
    return {
      contacts: getPeopleAtBusiness(params.id).map((person) =>
        getContactProposal(business, person),
      ),
      lead: lead && { ...lead, can_edit: true },
      lead_fields: toLeadFields(business),
      lead_allowed: true,
      lead_unavailable: false,
      linked_contact_ids: [
        ...new Set([lead?.contact_id ?? [], business.linked_contact_ids ?? []].flat()),
      ],
    }
  })
  const pickFields = (fields: Record<string, string>, names: readonly string[]) =>
    Object.fromEntries(Object.entries(fields).filter(([name]) => names.includes(name)))
  // Updates only the chosen `fields` of an existing lead, but creates a new lead with all fields
  // of the business, whatever was chosen.
  const saveLead = (businessId: unknown, { fields = [], expected_revision }: Partial<Handoff>) => {
    const { list, business } = findBusiness(businessId)
    const lead = getSavedLead(business)
    if (lead) {
      // The returned value isn't used. This has to come before the change, because it can only
      // prevent it by throwing an error.
      leads.getAtRevision(lead.id, expected_revision)
      return leads.change(lead.id, pickFields(toLeadFields(business), fields))
    }
    const saved_lists = [{ id: list.id, title: list.title }]
    const newLead = leads.add({
      ...toLeadFields(business),
      saved_lists,
      source: 'research',
      assigned_user_id: currentSession.user.id,
    })
    // Without this id, `getSavedLead` would find nothing next time, and saving again would create
    // a second lead.
    changeBusiness(businessId, { saved_lead_id: newLead.id })
    return newLead
  }
  const savePersonAsContact = (
    businessId: unknown,
    { person_key, fields = [], fingerprint }: Partial<Handoff>,
  ) => {
    const { business } = findBusiness(businessId)
    const person = getPeopleAtBusiness(businessId).find(
      (other) => getPersonKey(other) === person_key,
    )
    if (!person) throw refuse(404, 'This person is no longer listed.')
    // Builds the proposal again from the current data, so that its fingerprint can be compared
    // with the one that the user saw. This happens before anything is written.
    const proposal = getContactProposal(business, person)
    if (proposal.fingerprint !== fingerprint)
      throw refuse(409, 'This contact has changed since you opened it. Check your choices again.')
    if (proposal.current)
      return contactTable.change(proposal.current.id, pickFields(proposal.fields, fields))
    // Only new contacts are counted, since an existing one has already returned above. A missing
    // count starts at 0, so the first contact makes it 1.
    const count = Number(business.saved_contact_count ?? 0) + 1
    changeBusiness(businessId, { saved_contact_count: count })
    return contactTable.add({
      ...proposal.fields,
      type: 'lead',
      source: 'research',
      visibility: 'personal',
      owner_id: currentSession.user.id,
    })
  }
  world.on('POST /api/mi/results/:id/handoff', ({ params, json }) => {
    const input = json<Handoff>()
    if (input.target === 'lead') {
      const { title } = saveLead(params.id, input)
      return { message: `${title} is in your Lead Tracker.` }
    }
    const contact = savePersonAsContact(params.id, input)
    if (input.target === 'contact')
      return { message: `${getContactName(contact)} is in your contacts.` }
    const { business } = findBusiness(params.id)
    // The empty input is enough here: `saveLead` only runs when there is no lead, and then it
    // needs neither chosen fields nor a revision.
    const lead = getSavedLead(business) ?? saveLead(params.id, {})
    // Adds to the earlier ids instead of replacing them, so people linked before stay linked.
    // Linking the same contact again repeats its id, which the GET route filters out.
    changeBusiness(params.id, {
      linked_contact_ids: [...(business.linked_contact_ids ?? []), contact.id],
    })
    // The first linked contact becomes the lead's main contact.
    if (!lead.contact_id)
      leads.change(lead.id, { contact_id: contact.id, contact_name: getContactName(contact) })
    return { message: `${getContactName(contact)} is linked to the lead.` }
  })

  world.on('POST /api/mi/results/:id/apollo-enhance', ({ params }) => {
    const { business } = findBusiness(params.id)
    changeBusiness(params.id, fillMissingFields(business, getCompanyDetails(business)))
    return { message: 'Company details were added.', post_write_verified: true, status: 'saved' }
  })
  world.on('POST /api/mi/results/:id/people', ({ params, json }) => {
    const { page = 1, decision_makers } = json<{ page: number; decision_makers: boolean }>()
    const listedPeople = getPeopleAtBusiness(params.id)
    // Each page has its own three sample people: page 1 uses 43, 44 and 45, and page 2 uses 46, 47
    // and 48. With decision makers, page 1 uses 172, 176 and 180.
    const found = [0, 1, 2]
      .map((index) => page * 3 + index + 40)
      // Every fourth person in the sample data is the owner of a business, so only return these if
      // decision makers are requested.
      .map((index) => (decision_makers ? index * 4 : index))
      .map((index) => ({
        ...createSamplePerson(index),
        apollo_id: `apollo-${params.id}-${index}`,
        source: 'apollo',
      }))
    // The Apollo ids are built from the business id and the sample number, so requesting a page
    // again produces the same keys and adds nobody. The response still contains all three people.
    const added = found.filter(
      (person) => !listedPeople.some((other) => getPersonKey(other) === getPersonKey(person)),
    )
    changeBusiness(params.id, { team_members: [...listedPeople, ...added] })
    return {
      page,
      has_more: page < 3,
      people: found,
      added_count: added.length,
      message: `${added.length} people were added to this list.`,
    }
  })
  world.on('POST /api/mi/results/:id/apollo-reveal', ({ params, json }) => {
    const {
      first_name = '',
      last_name = '',
      apollo_id,
      reveal_phone,
      recheck,
    } = json<RevealRequest>()
    const name = `${first_name} ${last_name}`.trim()
    const person = getPeopleAtBusiness(params.id).find((other) =>
      apollo_id ? other.apollo_id === apollo_id : other.name === name,
    )
    if (!person) throw refuse(404, 'This person is no longer listed.')
    // Skips people whose email address was already checked. Asking for a recheck or a phone number
    // gets past this, and then the email address is written again too.
    if (person.apollo_email_checked_at && !recheck && !reveal_phone)
      return { provider_called: false, status: 'saved' }
    const checked = new Date().toISOString()
    const email = `${first_name}.${last_name}@people.example`.toLowerCase().replaceAll(' ', '')
    changePersonAtBusiness(params.id, getPersonKey(person), {
      email,
      apollo_email_checked_at: checked,
    })
    if (reveal_phone) {
      changePersonAtBusiness(params.id, getPersonKey(person), { apollo_async_pending: true })
      const { list, business } = findBusiness(params.id)
      const about = {
        note: `Looking up the phone number for ${name}.`,
        resource_id: list.id,
        result_id: business.id,
      }
      // The callback runs later and reads the list of people again, so changes made in the
      // meantime are kept. The key of `person` still fits, because neither the email address nor
      // the phone number is part of it. `checked` is the time of the request, not the time when
      // the run finishes.
      runs.startRun('apollo_phone', 8000, about, () => {
        changePersonAtBusiness(params.id, getPersonKey(person), {
          apollo_async_pending: false,
          phone: '(555) 010-0999',
          apollo_phone_checked_at: checked,
          apollo_phone_status: 'found',
        })
        return { note: `Found the phone number for ${name}.` }
      })
    }
    return { provider_called: true, status: 'matched' }
  })
  world.on('POST /api/mi/results/:id/apollo-review/accept', ({ params, json }) => {
    const { expected_review } = json<{ expected_review: Person['apollo_review'] }>()
    // The expected review comes from parsed JSON and is never the same object as the stored one,
    // so both are compared as text. The order of their properties has to match too.
    const person = getPeopleAtBusiness(params.id).find(
      ({ apollo_review }) => JSON.stringify(apollo_review) === JSON.stringify(expected_review),
    )
    if (!person) throw refuse(409, 'This match has changed since you opened it.')
    const apollo_review = { ...expected_review, status: 'accepted' }
    changePersonAtBusiness(params.id, getPersonKey(person), { apollo_review })
    return { message: 'The match was accepted.' }
  })

  // The keys contain the business id, as in "research:12:Sam Corner", so a person who is listed at
  // two businesses appears twice with different keys.
  return {
    /** Returns all people who work at the businesses in a list. */
    getPeopleInList: (listId: unknown) =>
      lists.get(listId).results.flatMap((business) =>
        getTeamMembers(business).map((person) => ({
          key: `research:${business.id}:${getPersonKey(person)}`,
          name: person.name ?? '',
          company: business.name ?? '',
          email: person.email ?? '',
          phone: person.phone ?? '',
        })),
      ),
  }
}
