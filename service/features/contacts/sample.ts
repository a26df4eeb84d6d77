import { CUSTOMERS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { daysFromNow } from '../../company/dates.ts'
import type { Contact } from './contacts.ts'

const [, tom, priya] = PEOPLE
const [, milton] = CUSTOMERS
type Partner = (typeof CUSTOMERS)[number] | (typeof SUPPLIERS)[number]

/** Creates a contact from one of the company's customers or suppliers. */
function toSampleContact({ name, company, email, phone, address }: Partner): Partial<Contact> {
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

const createNamedContact = (name: string, rest: Partial<Contact>): Partial<Contact> => {
  const [first_name = '', last_name = ''] = name.split(' ')
  return { first_name, last_name, ...rest }
}

const createEmailAddress = (address: string) => `${address}.example`

/** The company's contacts. Joan Milton is in the list twice, so that merging can be tried. */
export const CONTACTS: Partial<Contact>[] = [
  ...CUSTOMERS.map(toSampleContact),
  ...SUPPLIERS.map((supplier): Partial<Contact> => ({
    ...toSampleContact(supplier),
    type: 'vendor',
  })),
  // The phone assistant has created this duplicate, because Joan called from an unknown number.
  {
    ...createNamedContact('Joan Milton', { phone: milton.phone, source: 'phone' }),
    notes: 'Water over the loading door. Call back before five.',
    created_at: daysFromNow(-1, '21:43'),
  },
  {
    company: 'Harbor Street Residents',
    email: createEmailAddress('board@harborstreet'),
    type: 'other',
  },
  createNamedContact('Signe Lindqvist', {
    phone: '(555) 010-0302',
    type: 'personal',
    visibility: 'personal',
    notes: 'Has the spare key to the yard.',
  }),
  createNamedContact('Luis Ferreira', {
    job_title: 'Scaffolder',
    phone: '(555) 010-0317',
    type: 'partner',
    visibility: 'personal',
    owner_id: tom.id,
    shared_with: [PEOPLE[0].id],
  }),
  createNamedContact('Anil Raman', {
    phone: '(555) 010-0325',
    type: 'personal',
    visibility: 'personal',
    owner_id: priya.id,
  }),
  createNamedContact('Amara Osei', {
    job_title: 'Site manager',
    company: 'Whitfield Homes',
    email: createEmailAddress('amara@whitfield'),
    phone: '(555) 010-0114',
    additional_phones: [{ label: 'Mobile', value: '(555) 010-0194' }],
  }),
  createNamedContact('Ben Milton', {
    job_title: 'Baker',
    company: 'Milton Bakery',
    email: createEmailAddress('ben@miltonbakery'),
  }),
  createNamedContact('Grace Dunn', {
    job_title: 'Parish clerk',
    company: 'Dunmore Parish',
    phone: '(555) 010-0159',
  }),
  createNamedContact('Otto Brandt', {
    job_title: 'Surveyor',
    company: 'Brandt & Daughter',
    email: createEmailAddress('otto@brandtsurveys'),
    phone: '(555) 010-0340',
    type: 'partner',
  }),
  createNamedContact('Carla Mendes', {
    job_title: 'Electrician',
    company: 'Mendes Electric',
    email: createEmailAddress('carla@mendeselectric'),
    phone: '(555) 010-0351',
    type: 'partner',
  }),
  createNamedContact('Hugo Lang', {
    job_title: 'Property manager',
    company: 'Quayside Rentals',
    email: createEmailAddress('hugo@quayside'),
    phone: '(555) 010-0362',
    type: 'lead',
  }),
  createNamedContact('Mina Farouk', {
    email: createEmailAddress('mina.farouk@mail'),
    phone: '(555) 010-0373',
    type: 'lead',
  }),
  createNamedContact('Peter Voss', {
    company: 'Voss Garage',
    email: createEmailAddress('peter@vossgarage'),
    phone: '(555) 010-0384',
    type: 'lead',
  }),
  createNamedContact('Ruth Adeyemi', {
    company: 'Little Oaks Nursery',
    email: createEmailAddress('ruth@littleoaks'),
    phone: '(555) 010-0395',
    type: 'lead',
  }),
  createNamedContact('Sofia Berg', {
    email: createEmailAddress('sofia.berg@mail'),
    phone: '(555) 010-0406',
  }),
  createNamedContact('Daniel Cho', {
    email: createEmailAddress('daniel.cho@mail'),
    phone: '(555) 010-0417',
  }),
  createNamedContact('Elena Petrova', {
    company: 'Harbor Cafe',
    email: createEmailAddress('elena@harborcafe'),
    phone: '(555) 010-0428',
  }),
  createNamedContact('Frank Moss', {
    phone: '(555) 010-0439',
    status: 'inactive',
    notes: 'Moved away.',
  }),
  createNamedContact('Isla Quinn', { email: createEmailAddress('isla.quinn@mail'), type: 'lead' }),
  createNamedContact('Jonas Weber', {
    job_title: 'Crane driver',
    company: 'Weber Lifting',
    phone: '(555) 010-0450',
    type: 'vendor',
  }),
  createNamedContact('Kira Sato', {
    job_title: 'Insurance adviser',
    company: 'Northlight Insurance',
    email: createEmailAddress('kira@northlight'),
    phone: '(555) 010-0461',
    type: 'partner',
  }),
  createNamedContact('Leo Marsh', {
    email: createEmailAddress('leo.marsh@mail'),
    phone: '(555) 010-0472',
  }),
  createNamedContact('Nadia Haddad', {
    phone: '(555) 010-0483',
    type: 'personal',
    visibility: 'personal',
  }),
  createNamedContact('Oscar Hill', {
    company: 'Hill Farm',
    email: createEmailAddress('oscar@hillfarm'),
    phone: '(555) 010-0494',
    type: 'lead',
  }),
  // A personal contact that only Dana can see.
  createNamedContact('Theo Whitfield', {
    phone: '(555) 010-0505',
    visibility: 'personal',
    owner_id: 14,
  }),
]
