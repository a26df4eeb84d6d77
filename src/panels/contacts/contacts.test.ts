import { afterEach, expect, test, vi } from 'vitest'
import {
  getContactAddressLines,
  formatContactDate,
  getContactDisplayName,
  readContact,
} from './contacts.ts'
import { getContactRequestBody, toContactDraft, EMPTY_CONTACT } from './edit/draft.ts'
import {
  getRemainingImportBatches,
  readCrmHandoff,
  readSavedImport,
  getCrmHandoffPrompt,
} from './exchange/exchange.ts'
import { mergeReviewedContacts, previewContactMerge } from './view/merging.ts'
import { toggleSharedPerson, applySharingChange, type SharingChange } from './view/sharing.ts'

afterEach(() => vi.unstubAllGlobals())

const buildContact = (fields: object) => readContact({ id: 7, ...fields })!

test.each([
  [{ first_name: ' Joan ', last_name: 'Milton' }, 'Joan Milton'],
  [{ first_name: 'Unknown', last_name: null, company: 'Milton Bakery' }, 'Milton Bakery'],
  [{ email: 'joan@milton.example' }, 'joan@milton.example'],
  [{}, 'Contact'],
])('contact %j is listed as %s', (fields, title) => {
  expect(getContactDisplayName(buildContact(fields))).toBe(title)
})

test.each([
  [{ city: 'Port Alder', zip: '04101' }, ['Port Alder 04101']],
  [{ city: 'Port Alder', state: 'ME', zip: '04101' }, ['Port Alder, ME, 04101']],
  [{ address_line1: '3 Quay Road', country: 'USA' }, ['3 Quay Road', 'USA']],
  [{ address_line2: 'Rear', country: 'USA' }, []],
])('the address of a contact is displayed in lines: %j', (fields, lines) => {
  expect(getContactAddressLines(buildContact(fields))).toEqual(lines)
})

test('the dates of a contact are displayed exactly as stored, without converting them from UTC', () => {
  expect(formatContactDate('2025-03-05 23:30:00')).toBe('Mar 5, 2025')
})

test('saving a contact sends null for empty fields, and a company only if one was selected', () => {
  const rows = [
    { label: 'Work', value: '  ' },
    { label: '', value: ' a@b.example ' },
  ]
  const draft = { ...EMPTY_CONTACT, first_name: ' Ada ', additional_emails: rows }
  const body = getContactRequestBody({ ...draft, visibility: 'company' }, true)
  expect(body).toMatchObject({ first_name: 'Ada', last_name: null, type: 'client', zip: null })
  expect(body).toMatchObject({
    additional_emails: [{ label: '', value: 'a@b.example' }],
    additional_phones: [],
    visibility: 'personal',
  })
  expect(body).not.toHaveProperty('connect_company_id')
  expect(getContactRequestBody({ ...draft, connect_company_id: 4 }, false)).toHaveProperty(
    'connect_company_id',
    4,
  )
})

test('editing a contact: fields that are missing in the response have the defaults of a new contact', () => {
  expect(toContactDraft(buildContact({ first_name: 'Ada', notes: null }))).toEqual({
    ...EMPTY_CONTACT,
    first_name: 'Ada',
  })
})

test('contacts are imported in batches of five, and contacts that were already processed are skipped', () => {
  const twelve = Array.from({ length: 12 }, (_, index) => index)
  expect(getRemainingImportBatches(twelve, {}).map(({ length }) => length)).toEqual([5, 5, 2])
  const { results } = readSavedImport({
    results: { 0: { status: 'saved' }, 3: { status: 'duplicate' } },
  })
  expect(getRemainingImportBatches([3, 0, 7], results)).toEqual([[7]])
  // If the results start with the first row, the service sends an array instead of an object.
  const first = readSavedImport({ results: Array(5).fill({ status: 'saved' }) })
  expect(getRemainingImportBatches(twelve.slice(0, 7), first.results)).toEqual([[5, 6]])
})

test('changing who can see a contact keeps what a colleague has changed in the meantime', () => {
  const none: SharingChange = { added: [], removed: [] }
  const turnAll = (before: SharingChange) =>
    [9, 5, 7].reduce((change, id) => toggleSharedPerson([3, 7], change, id), before)
  const change = turnAll(none)
  expect(applySharingChange([3, 7], change)).toEqual([3, 9, 5])
  expect(applySharingChange([3, 4, 9], change)).toEqual([3, 4, 9, 5])
  expect(turnAll(change)).toEqual(none)
})

test('the prompt that asks the assistant to send leads to a CRM lists only the leads that are ready', () => {
  const { results } = readCrmHandoff({
    results: [
      { name: 'Joan', message: '', status: 'prepared', lead_id: 4, revision: 2 },
      { name: 'Tom', message: '', status: 'skipped' },
    ],
  })
  expect(getCrmHandoffPrompt(results)).toContain('connected CRM: lead 4, revision 2. Ask')
})

test.each([
  [409, 'Nothing was changed.'],
  [500, 'I could not verify that contact merge.'],
])(
  'a contact merge that fails with status %i says whether it changed anything',
  async (status, message) => {
    vi.stubGlobal('fetch', async () => Response.json({}, { status }))
    const preview = {
      duplicate_name: 'Joan',
      survivor_name: 'Joan Milton',
      filled_fields: [],
      conflicts: [],
      survivor_updated_at: 1,
      duplicate_updated_at: 1,
    }
    await expect(mergeReviewedContacts(1, { duplicateId: 2, preview })).rejects.toThrow(message)
    await expect(previewContactMerge(1, 2)).rejects.toThrow('Nothing was changed.')
  },
)
