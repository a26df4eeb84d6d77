/*
 * Offers the people who can be linked to a company and records each link. Both endpoints draw on
 * the same list of candidates, and a link is accepted only for a person on that list. A link
 * request first settles on an id, creating a contact if needed, and then checks it against the
 * candidates and the existing links.
 */
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import contacts, { type Contact } from '../contacts/contacts.ts'
import people from '../users/people.ts'
import companies from './companies.ts'

interface Link {
  source_id: number
  new_contact: Pick<Contact, 'first_name' | 'last_name' | 'email' | 'phone'>
  role: string
  handles: string
}

/**
 * Endpoints for linking existing people to a company: users to the account's own company, and
 * contacts to any other company.
 */
export default function companyContacts(world: World) {
  const { companies: table, teamContacts } = world.use(companies)
  const addressBook = world.use(contacts)

  // Users get an empty phone so that both branches return the same shape. Contacts qualify only
  // with `company` visibility.
  const getLinkablePeople = (companyId: string) => {
    const company = table.get(companyId)
    if (company.is_internal)
      return world
        .use(people)
        .all()
        .filter(({ id }) => company.staff_users.includes(id))
        .map(({ id, name, email }) => ({ id, name, email, phone: '' }))
    return addressBook
      .all()
      .filter(({ visibility }) => visibility === 'company')
      .map(({ id: contact, first_name, last_name, email, phone }) => ({
        id: contact,
        name: `${first_name} ${last_name}`.trim(),
        email,
        phone,
      }))
  }

  // The search runs before the cut to 20, so a match far down the list is still found.
  world.on('GET /api/companies/:id/contact-choices', ({ params, query }) => ({
    internal: Boolean(table.get(params.id).is_internal),
    choices: getLinkablePeople(params.id)
      .filter(({ name, email }) => matchesSearch(query, name, email))
      .slice(0, 20),
  }))
  world.on('POST /api/companies/:id/contact-links', ({ params, json }) => {
    const { source_id, new_contact, role = '', handles = '' } = json<Link>()
    const { id, company_name, is_internal } = table.get(params.id)
    if (new_contact && !new_contact.first_name.trim()) throw refuse(422, 'Enter a first name.')
    // A new contact takes precedence over `source_id` when both are sent. It is added before the
    // lookup below, which could not find it otherwise.
    const source = new_contact
      ? addressBook.add({ ...new_contact, company: company_name }).id
      : source_id
    const person = getLinkablePeople(params.id).find((option) => option.id === source)
    if (!person) throw refuse(422, 'Choose a person.')
    const isLinked = teamContacts
      .all()
      .some((contact) => contact.company_id === id && contact.source_id === source)
    if (isLinked) throw refuse(409, `${person.name} is already linked to this company.`)
    const { name, email, phone } = person
    const contact = teamContacts.add({
      company_id: id,
      source_id: person.id,
      source_type: is_internal ? 'user' : 'contact',
      ...{ name, email, phone, role, handles },
    })
    return { success: true, contact }
  })
}
