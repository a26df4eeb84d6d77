import { expect, onTestFinished, test, vi } from 'vitest'
import { formatTime12h } from '../../lib/time.ts'
import { createBlankCompany, readCompany, readService, type CompanyService } from './company.ts'
import { parseBusinessHours, fillMissingBusinessHours } from './businessHours.ts'
import { createCompany } from './editor/createCompany.ts'
import {
  buildCompanyProfileRequestBody,
  getCompanyProfileValues,
  type ProfileValues,
} from './editor/profile.ts'
import { getProductRowsOptions } from './products/products.ts'
import { formatServiceCardPrice, getCompanyServiceRowsOptions } from './services/services.ts'
import {
  getCompanyAddressLines,
  getCompanyFacts,
  getBusinessHours,
  formatServicePrice,
} from './view/profileTexts.ts'

test.each([
  ['00:30', '12:30 AM'],
  ['12:00', '12:00 PM'],
  ['13:05:00', '1:05 PM'],
  ['9:5', '9:05 AM'],
  ['9', '9'],
  ['noon', 'noon'],
])('business hours show the time %s as %s', (time, expected) => {
  expect(formatTime12h(time)).toBe(expected)
})

const buildCompany = (facts: object) =>
  readCompany({ id: 1, company_name: 'Brightwater', status: 'active', ...facts })!

test.each([
  [undefined, []],
  ['not JSON', []],
  ['[]', []],
  ['{"mon":{"open":"08:00"},"sun":{"closed":true},"tue":null}', ['8:00 AM – 5:00 PM', null]],
  ['{"mon":{"open":800,"close":""}}', ['9:00 AM – 5:00 PM']],
])(
  'invalid or incomplete business hours are displayed without errors: %s',
  (business_hours, hours) => {
    expect(getBusinessHours(buildCompany({ business_hours })).map((day) => day.hours)).toEqual(
      hours,
    )
  },
)

const buildService = (facts: Partial<CompanyService>) =>
  readService({ id: 1, price_type: 'fixed', ...facts })!

test.each([
  [{ price_min: 180, unit: 'visit' }, '$180.00/visit'],
  [
    { price_type: 'range', price_min: 1400, price_max: 1900, unit: 'square' },
    '$1,400–$1,900/square',
  ],
  [{ price_type: 'range', price_min: 540 }, null],
  [{ price_type: 'hourly', price_min: 95, unit: 'hour' }, '$95.00/hr'],
  [{ price_type: 'reference', price_min: 95 }, null],
  [{ price_min: 'from 95' }, null],
])('the company profile shows the price of service %o as %s', (facts, price) => {
  expect(formatServicePrice(buildService(facts))).toBe(price)
})

test.each([
  [{ price_min: 180, unit: 'visit' }, '$180.00 / visit'],
  [{ price_type: 'range', price_min: 1400, unit: 'square' }, '$1,400.00–— / square'],
  [{ price_type: 'hourly', price_min: 'from 95' }, 'from 95 / hour'],
  [{ price_type: 'reference', price_min: 95 }, 'Reference pricing'],
])('the price on the card of service %o is displayed as %s', (facts, expected) => {
  expect(formatServiceCardPrice(buildService(facts))).toBe(expected)
})

test('the company profile shows long facts on their own line, and addresses without “United States”', () => {
  const facts = getCompanyFacts(
    buildCompany({ founded: 2009, languages_spoken: 'x'.repeat(49), size: 'small' }),
  )
  expect(facts.map(({ isLong }) => isLong)).toEqual([false, false, true])
  const address = { address1: '7 Mill Lane', city: 'Port Alder', state: 'OR' }
  expect(getCompanyAddressLines(buildCompany({ ...address, country: 'United States' }))).toEqual([
    '7 Mill Lane',
    'Port Alder, OR',
  ])
  expect(getCompanyAddressLines(buildCompany({ ...address, country: 'Canada' }))).toHaveLength(3)
})

test('saving a company profile only changes the edited fields, and keeps what colleagues have changed', () => {
  const week = (monday: object) =>
    JSON.stringify(fillMissingBusinessHours(parseBusinessHours(JSON.stringify({ mon: monday }))))
  const createHours = (open: string, close: string) =>
    fillMissingBusinessHours(parseBusinessHours(week({ open, close })))
  const loadedValues: ProfileValues = {
    ...buildCompany({ phone: '1', bio: 'Old' }),
    hours: createHours('08:00', '17:00'),
    users: [1, 2],
    staff_users: [],
  }
  const latest = {
    ...{ id: 1, phone: '1', bio: 'New', fax: ['2', '3'], tags: null, is_internal: false },
    ...{ users: [1, 2, 3], business_hours: week({ open: '08:00', close: '18:00' }) },
  }
  const body = buildCompanyProfileRequestBody(latest, loadedValues, {
    phone: '2',
    hours: createHours('07:00', '17:00'),
    users: [2, 4],
  })
  // Fields that the form doesn't have, or that are empty in it, are sent back exactly as stored.
  expect(body).toMatchObject({
    ...latest,
    phone: '2',
    is_internal: 0,
    users: [2, 3, 4],
    business_hours: body['business_hours'],
  })
  const hours = JSON.parse(String(body['business_hours'])) as Record<string, object>
  expect(hours['mon']).toEqual({ open: '07:00', close: '18:00', closed: false })
  expect(Object.keys(hours)).toHaveLength(7)
})

const [products, services] = [
  getProductRowsOptions(1, () => {}),
  getCompanyServiceRowsOptions(1, () => {}),
]
const saveNewProduct = () =>
  products.save({ ...products.createBlankRow(), name: 'Ridge cap' }, 1, {})
const saveNewService = () =>
  services.save({ ...services.createBlankRow(), name: 'Roof wash' }, 1, {})

test.each([
  ['product', saveNewProduct, { id: 9 }, { id: 9 }],
  ['product', saveNewProduct, { product: { id: '9', sku: 'RC' } }, { id: 9, sku: 'RC' }],
  ['service', saveNewService, { id: 9 }, { id: 9 }],
  ['service', saveNewService, { service: { id: 9, unit: 'roof' } }, { id: 9, unit: 'roof' }],
])(
  'saving a new %s returns only the fields that the response contains',
  async (_, make, answer, expected) => {
    vi.stubGlobal('fetch', async () => Response.json(answer))
    onTestFinished(() => void vi.unstubAllGlobals())
    expect(await make()).toEqual(expected)
  },
)

test('creating a company returns its ID as a number, even if the response also contains it as a string', async () => {
  vi.stubGlobal('fetch', async () =>
    Response.json({ id: 9, company: { id: '9' } }, { status: 201 }),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  const values = getCompanyProfileValues(createBlankCompany(false))
  expect(await createCompany(values, values, { company_name: 'Linden Joinery' }, false)).toBe(9)
})
