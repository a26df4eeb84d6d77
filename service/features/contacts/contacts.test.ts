/*
 * Tests who can see which contacts, and what a merge does with differing fields, by sending
 * requests to a world. The first test replaces the existing contacts with a small book that covers
 * the kinds of access, then signs in as different people. The second goes through the preview and
 * the confirmation of a merge, as a client would.
 */
import { expect, test } from 'vitest'
import { PEOPLE } from '../../company/company.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session, { applySignInToSession } from '../app/session.ts'
import contacts, { type Contact } from './contacts.ts'

const [maya, tom, priya, dana] = PEOPLE
/**
 * Joan and Own name no owner, so they belong to whoever is signed in when they are added. The
 * expected lists rely on that being Maya.
 */
const BOOK: Partial<Contact>[] = [
  { first_name: 'Joan', last_name: 'Milton', type: 'client' },
  { first_name: 'Own', visibility: 'personal' },
  { first_name: 'Lent', visibility: 'personal', owner_id: tom.id, shared_with: [maya.id] },
  { first_name: 'Secret', visibility: 'personal', owner_id: tom.id },
  { first_name: 'Aunt', visibility: 'personal', owner_id: dana.id },
]

// Maya sees Secret as an administrator, but not Aunt, whose owner is a client. Dana, as that
// client, doesn't even see the company's contact Joan.
test.each<['maya' | 'priya' | 'dana', string, string[]]>([
  ['maya', 'scope=all', ['Joan', 'Lent', 'Own', 'Secret']],
  ['priya', 'scope=all', ['Joan']],
  ['maya', 'scope=mine', ['Joan', 'Own']],
  ['maya', 'scope=company', ['Joan']],
  ['maya', 'scope=shared', ['Lent']],
  ['maya', 'scope=all&search=joan%20mil&type=client', ['Joan']],
  ['dana', 'scope=all', ['Aunt']],
])('%s sees the right contacts with the query %s', async (who, query, names) => {
  const world = createWorld([contacts])
  const table = world.use(contacts)
  for (const { id } of table.all()) table.remove(id)
  for (const contact of BOOK) table.add(contact)
  // Has to come after the book is filled. Otherwise, the person who signs in here would become the
  // owner of Joan and Own.
  applySignInToSession(world.use(session), { user: { id: { maya, priya, dana }[who].id } })
  const { body } = await sendRequest(world, `GET /api/contacts/list?${query}`)
  expect((body['data'] as Contact[]).map(({ first_name }) => first_name)).toEqual(names)
})

test('merging a duplicate fills in missing fields of a contact, but never combines two addresses', async () => {
  const world = createWorld([contacts])
  const table = world.use(contacts)
  const merge = async (one: Partial<Contact>, other: Partial<Contact>) => {
    const [survivor, duplicate] = [one, other].map((it) => table.add({ first_name: 'Joan', ...it }))
    const send = (input: object) =>
      sendRequest(world, `POST /api/contacts/${survivor!.id}/merge`, {
        duplicate_id: duplicate!.id,
        ...input,
      })
    // The preview contains the versions of both contacts. Sending it back with the confirmation is
    // what keeps the merge from being refused as outdated.
    const { preview } = (await send({})).body as { preview: object }
    await send({ confirmed: true, ...preview })
    expect(table.find(duplicate!.id)).toBeUndefined()
    return table.get(survivor!.id)
  }
  const mobile = { label: 'Mobile', value: '555-0102' }
  const link = { company_id: 7, role: 'Baker' }
  const home = { address_line1: '4 Quay Road', address_line2: 'Floor 2', state: 'OR' }
  const details = { ...home, additional_phones: [mobile], company_links: [link] }
  // The survivor keeps its own phone, so the duplicate's goes to the additional phones, ahead of
  // the duplicate's own list. The survivor has no address, so the whole address is taken over.
  expect(await merge({ phone: '555-0100' }, { phone: '555-0101', ...details })).toMatchObject({
    ...details,
    phone: '555-0100',
    additional_phones: [{ value: '555-0101' }, mobile],
  })
  // The two street lines differ, so “Floor 2” isn't taken over, although the survivor's second
  // line is empty.
  expect(await merge({ address_line1: '9 Hill Street' }, home)).toMatchObject({
    address_line1: '9 Hill Street',
    address_line2: '',
  })
})
