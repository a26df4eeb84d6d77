import { CUSTOMERS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { daysFromNow } from '../../company/dates.ts'
import type { Contact } from './contacts.ts'

const [, tom, priya] = PEOPLE
const [, milton] = CUSTOMERS
type Partner = (typeof CUSTOMERS)[number] | (typeof SUPPLIERS)[number]

/** A contact from one of the company's customers or suppliers. */
function contactOf({ name, company, email, phone, address }: Partner): Partial<Contact> {
  const [first_name = '', last_name = ''] = name.split(' ')
  return {
    first_name,
    last_name,
    company: company ?? '',
    email,
    phone,
    address_line1: address,
    city: 'Port Alder',
  }
}

const person = (name: string, rest: Partial<Contact>): Partial<Contact> => {
  const [first_name = '', last_name = ''] = name.split(' ')
  return { first_name, last_name, ...rest }
}

const mail = (address: string) => `${address}.example`

/** The company's contacts: thirty people, one of them twice. */
export const CONTACTS: Partial<Contact>[] = [
  ...CUSTOMERS.map(contactOf),
  ...SUPPLIERS.map((supplier): Partial<Contact> => ({ ...contactOf(supplier), type: 'vendor' })),
  // The phone assistant has created this contact, because it didn't know her number at the bakery.
  {
    ...person('Joan Milton', { phone: milton.phone, source: 'phone' }),
    notes: 'Water over the loading door. Call back before five.',
    created_at: daysFromNow(-1, '21:43'),
  },
  { company: 'Harbor Street Residents', email: mail('board@harborstreet'), type: 'other' },
  person('Signe Lindqvist', {
    phone: '(555) 010-0302',
    type: 'personal',
    visibility: 'personal',
    notes: 'Has the spare key to the yard.',
  }),
  person('Luis Ferreira', {
    job_title: 'Scaffolder',
    phone: '(555) 010-0317',
    type: 'partner',
    visibility: 'personal',
    owner_id: tom.id,
    shared_with: [PEOPLE[0].id],
  }),
  person('Anil Raman', {
    phone: '(555) 010-0325',
    type: 'personal',
    visibility: 'personal',
    owner_id: priya.id,
  }),
  person('Amara Osei', {
    job_title: 'Site manager',
    company: 'Whitfield Homes',
    email: mail('amara@whitfield'),
    phone: '(555) 010-0114',
    additional_phones: [{ label: 'Mobile', value: '(555) 010-0194' }],
  }),
  person('Ben Milton', {
    job_title: 'Baker',
    company: 'Milton Bakery',
    email: mail('ben@miltonbakery'),
  }),
  person('Grace Dunn', {
    job_title: 'Parish clerk',
    company: 'Dunmore Parish',
    phone: '(555) 010-0159',
  }),
  person('Otto Brandt', {
    job_title: 'Surveyor',
    company: 'Brandt & Daughter',
    email: mail('otto@brandtsurveys'),
    phone: '(555) 010-0340',
    type: 'partner',
  }),
  person('Carla Mendes', {
    job_title: 'Electrician',
    company: 'Mendes Electric',
    email: mail('carla@mendeselectric'),
    phone: '(555) 010-0351',
    type: 'partner',
  }),
  person('Hugo Lang', {
    job_title: 'Property manager',
    company: 'Quayside Rentals',
    email: mail('hugo@quayside'),
    phone: '(555) 010-0362',
    type: 'lead',
  }),
  person('Mina Farouk', { email: mail('mina.farouk@mail'), phone: '(555) 010-0373', type: 'lead' }),
  person('Peter Voss', {
    company: 'Voss Garage',
    email: mail('peter@vossgarage'),
    phone: '(555) 010-0384',
    type: 'lead',
  }),
  person('Ruth Adeyemi', {
    company: 'Little Oaks Nursery',
    email: mail('ruth@littleoaks'),
    phone: '(555) 010-0395',
    type: 'lead',
  }),
  person('Sofia Berg', { email: mail('sofia.berg@mail'), phone: '(555) 010-0406' }),
  person('Daniel Cho', { email: mail('daniel.cho@mail'), phone: '(555) 010-0417' }),
  person('Elena Petrova', {
    company: 'Harbor Cafe',
    email: mail('elena@harborcafe'),
    phone: '(555) 010-0428',
  }),
  person('Frank Moss', { phone: '(555) 010-0439', status: 'inactive', notes: 'Moved away.' }),
  person('Isla Quinn', { email: mail('isla.quinn@mail'), type: 'lead' }),
  person('Jonas Weber', {
    job_title: 'Crane driver',
    company: 'Weber Lifting',
    phone: '(555) 010-0450',
    type: 'vendor',
  }),
  person('Kira Sato', {
    job_title: 'Insurance adviser',
    company: 'Northlight Insurance',
    email: mail('kira@northlight'),
    phone: '(555) 010-0461',
    type: 'partner',
  }),
  person('Leo Marsh', { email: mail('leo.marsh@mail'), phone: '(555) 010-0472' }),
  person('Nadia Haddad', { phone: '(555) 010-0483', type: 'personal', visibility: 'personal' }),
  person('Oscar Hill', {
    company: 'Hill Farm',
    email: mail('oscar@hillfarm'),
    phone: '(555) 010-0494',
    type: 'lead',
  }),
  // A personal contact of Dana's, which nobody else can see.
  person('Theo Whitfield', { phone: '(555) 010-0505', visibility: 'personal', owner_id: 14 }),
]
