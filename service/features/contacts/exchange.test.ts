/*
 * Tests the import and export of contact lists with files as a user would upload them. A helper
 * sends lines as a CSV file, reads the token and the status of each row from the preview, and then
 * saves the new rows. Tests can therefore check how rows were recognized as well as what was
 * stored. They cover invalid values, repeated imports, the service's own exports and the headings
 * of other programs.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import contacts from './contacts.ts'
import contactExchange from './exchange.ts'

/** Uploads a file and saves all new contacts in it. */
async function importContacts(
  world: World,
  lines: string[],
  headings = 'First name,Last name,Email,Phone',
) {
  // The upload is form data with a file, so the request is built by hand and has to carry the CSRF
  // token itself.
  const body = new FormData()
  const list = [headings, ...lines].join('\n')
  body.set('file', new File([list], 'people.csv', { type: 'text/csv' }))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const path = 'http://local/api/contact-exchange/import-preview'
  const answer = await world.answer(new Request(path, { method: 'POST', headers, body }))
  const { token, rows } = (await answer.json()) as {
    token: string
    rows: { index: number; status: string }[]
  }
  // Leaves out duplicates and other rows that aren't new, as `import-save` gets just these
  // indices. The returned states still cover every row of the preview.
  const indices = rows.filter(({ status }) => status === 'new').map(({ index }) => index)
  const saved = await sendRequest(world, 'POST /api/contact-exchange/import-save', {
    token,
    indices,
  })
  return { states: rows.map(({ status }) => status), saved }
}

test('a contact import skips a row with an invalid email address, and saves the other contacts', async () => {
  const world = createWorld([contactExchange])
  // “n/a” isn't an email address, and it must not keep the rest of the file from being saved. Bo
  // is in the second row, which has index 1.
  const { saved } = await importContacts(world, ['Ada,Quill,n/a,', 'Bo,Reed,bo@reed.example,'])
  expect(saved).toMatchObject({ status: 200, body: { results: { 1: { status: 'saved' } } } })
})

test('importing the same contact file again creates no duplicates', async () => {
  const world = createWorld([contactExchange])
  // The two rows for Bo Reed have the same name, but one has an email and the other a phone, so
  // the first import must treat both as new. The second import then has to recognize each row by
  // the one detail it has.
  const people = ['Ada,Quill,,555-0101', 'Bo,Reed,bo@reed.example,', 'Bo,Reed,,555-0102']
  expect((await importContacts(world, people)).states).toEqual(['new', 'new', 'new'])
  expect((await importContacts(world, people)).states).toEqual(Array(3).fill('duplicate'))
})

test('importing an exported contact list skips existing contacts, and saves the first and last names of new ones', async () => {
  const world = createWorld([contactExchange])
  // The last name has two words and the phone starts with a plus sign, so the test notices if the
  // name is split elsewhere or the number is altered on the way.
  world.use(contacts).add({ first_name: 'Ada', last_name: 'von Quill', phone: '+1-555-0107' })
  const { body } = await sendRequest(world, 'POST /api/contact-exchange/export-preview', {})
  const { token, rows } = body as { token: string; rows: { key: string; name: string }[] }
  // Keeps only Ada's key, because `flatMap` drops the empty lists returned for other rows. The
  // exported file then has a single person.
  const keys = rows.flatMap(({ key, name }) => (name === 'Ada von Quill' ? key : []))
  const link = await sendRequest(world, 'POST /api/contact-exchange/export-link', { token, keys })
  const file = await world.answer(new Request(`http://local${String(link.body['url'])}`))
  const [headings = '', ...people] = (await file.text()).split('\r\n')
  expect((await importContacts(world, people, headings)).states).toEqual(['duplicate'])

  const other = createWorld([contactExchange])
  // This world doesn't have Ada yet, so she has to be created from the file. The title and the
  // empty line above the headings check that the import finds the headings further down.
  await importContacts(other, people, `Our people\n\n${headings}`)
  const ada = { first_name: 'Ada', last_name: 'von Quill', phone: '+1-555-0107' }
  expect(other.use(contacts).all()).toContainEqual(expect.objectContaining(ada))
})

// Both programs have their own names for the same eight columns in the same order, so one row of
// values fits both.
test.each([
  [
    'Google',
    'First Name,Organization Title,Notes,E-mail 1 - Value,Address 1 - Street,Address 1 - City,Address 1 - Region,Address 1 - Postal Code',
  ],
  [
    'Outlook',
    'First Name,Job Title,Notes,E-mail Address,Business Street,Business City,Business State,Business Postal Code',
  ],
])('importing a contact file from %s keeps all fields of a person', async (_program, headings) => {
  const world = createWorld([contactExchange])
  const ada = 'Ada,Owner,Rings twice,ada@quill.example,4 Quay Lane,Port Alder,OR,97001'
  await importContacts(world, [ada], headings)
  const { all } = world.use(contacts)
  expect(all().find(({ first_name }) => first_name === 'Ada')).toMatchObject({
    job_title: 'Owner',
    notes: 'Rings twice',
    email: 'ada@quill.example',
    address_line1: '4 Quay Lane',
    city: 'Port Alder',
    state: 'OR',
    zip: '97001',
  })
})
