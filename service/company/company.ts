/*
 * Holds the constant records of one sample business: its account, people, customers, suppliers and
 * jobs. Records are linked in code instead of by ids: jobs hold the customer objects themselves,
 * and the addresses of people are built from the account's slug. `as const` turns the lists into
 * readonly tuples with literal types, so taking entries out by position gives exact types without
 * undefined. Days in jobs are plain offsets that the reader has to add to today: quote Q-1042 was
 * sent 10 days ago and ends in 3.
 */
import type { SessionData } from '../../src/lib/session.ts'

/** Brightwater Roofing: the fictional company of the sample data. */
export const ACCOUNT = { id: 1, name: 'Brightwater Roofing', slug: 'brightwater' }

/**
 * `satisfies` checks each role against the session's roles without widening the literal types. The
 * person with the role "client" is also the first customer, who has a different email address
 * there.
 */
export const PEOPLE = [
  { id: 11, name: 'Maya Lindqvist', preferred_name: 'Maya', role: 'admin' },
  { id: 12, name: 'Tom Okafor', preferred_name: 'Tom', role: 'staff' },
  { id: 13, name: 'Priya Raman', preferred_name: 'Priya', role: 'staff' },
  { id: 14, name: 'Dana Whitfield', preferred_name: 'Dana', role: 'client' },
  { id: 15, name: 'Ines Carvalho', preferred_name: 'Ines', role: 'super_admin' },
  { id: 16, name: 'Noor Haddad', preferred_name: 'Noor', role: 'admin' },
] as const satisfies readonly { role: SessionData['role']; [field: string]: unknown }[]

/**
 * Takes the first entry, so reordering the list changes the owner.
 */
export const [OWNER] = PEOPLE

export const getEmployeeEmail = ({ preferred_name }: { preferred_name: string }) =>
  `${preferred_name.toLowerCase()}@${ACCOUNT.slug}.example`

/**
 * Customers of the company. Contacts, leads, invoices and emails refer to them, so that the sample
 * data is consistent.
 */
export const CUSTOMERS = [
  {
    company: 'Whitfield Homes',
    name: 'Dana Whitfield',
    email: 'dana@whitfield.example',
    phone: '(555) 010-0112',
    address: '12 Harbor Street',
  },
  {
    company: 'Milton Bakery',
    name: 'Joan Milton',
    email: 'joan@miltonbakery.example',
    phone: '(555) 010-0135',
    address: '3 Quay Road',
  },
  {
    company: 'Dunmore Parish',
    name: 'Paul Garrow',
    email: 'office@dunmore.example',
    phone: '(555) 010-0158',
    address: '1 Dunmore Hill',
  },
  {
    company: null,
    name: 'Edwin Hale',
    email: 'hale@mail.example',
    phone: '(555) 010-0171',
    address: '8 Oak Lane',
  },
] as const

/** Suppliers of the fictional company in the sample data. */
export const SUPPLIERS = [
  {
    company: 'Alder Roofing Supply',
    name: 'Marcus Bell',
    email: 'orders@alderroofing.example',
    phone: '(555) 010-0204',
    address: '40 Foundry Road',
    website: 'https://alderroofing.example',
    sells: 'Shingles, underlayment, and flashing',
  },
  {
    company: 'Northyard',
    name: 'Helen Strand',
    email: 'sales@northyard.example',
    phone: '(555) 010-0219',
    address: '2 North Quay',
    website: 'https://northyard.example',
    sells: 'Timber, gutters, and metal',
  },
  {
    company: 'Calder Building',
    name: 'Ravi Nair',
    email: 'desk@calderbuilding.example',
    phone: '(555) 010-0236',
    address: '115 Quarry Road',
    website: 'https://calderbuilding.example',
    sells: 'Asphalt shingles, slate, and tools',
  },
] as const

/**
 * These names are bound by position, so a customer inserted or moved in the list above would
 * silently attach jobs to somebody else. The last one has null as its company, so code that shows
 * a job's customer needs the person's name as a fallback.
 */
const [whitfield, milton, dunmore, hale] = CUSTOMERS

/**
 * Roofing jobs of the fictional company in the sample data. Their days count from today, so
 * negative ones are in the past.
 */
export const JOBS = [
  {
    name: 'Harbor Street roof',
    customer: whitfield,
    kind: 'Replacement',
    material: 'Asphalt shingles',
    status: 'active',
    dueIn: 24,
    quote: { number: 'Q-1042', status: 'sent', amount: 11_900, sentIn: -10, endsIn: 3 },
  },
  {
    name: 'Milton Bakery gutters',
    customer: milton,
    kind: 'Repair',
    material: 'Aluminum gutters',
    status: 'active',
    dueIn: 9,
    quote: { number: 'Q-1043', status: 'sent', amount: 4280, sentIn: -7, endsIn: 14 },
  },
  {
    name: 'Oak Lane repair',
    customer: hale,
    kind: 'Repair',
    material: 'Asphalt shingles',
    status: 'active',
    dueIn: -2,
    quote: { number: 'Q-1044', status: 'sent', amount: 2240, sentIn: -4, endsIn: 17 },
  },
  {
    name: 'Dunmore Hill chapel',
    customer: dunmore,
    kind: 'Replacement',
    material: 'Slate',
    status: 'completed',
    dueIn: -40,
    quote: { number: 'Q-1017', status: 'accepted', amount: 26_880, sentIn: -118, endsIn: -97 },
  },
] as const
