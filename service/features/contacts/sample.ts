/*
 * Builds the list of sample contacts once, when the module is loaded. Customers and suppliers are
 * converted from the company's own records, so a change there shows up here as well; the others
 * are written out by hand, mostly from a full name and a few fields. The records are partial:
 * whatever an entry leaves out, such as the owner, is up to the code that uses the list. The
 * handwritten ones cover special cases, such as personal and shared contacts, a missing name and
 * an inactive status.
 */
import { CUSTOMERS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { Contact } from './contacts.ts'

/**
 * Picked by position: the second and third person own a personal contact each in the list below,
 * and the second person's is shared with the first. Reordering PEOPLE would quietly change who
 * owns them.
 */
const [, tom, priya] = PEOPLE
/**
 * Has to be the customer Joan Milton, the second in the list. The duplicate below takes its phone
 * number from this record, and with another customer here the two entries would no longer have the
 * number in common.
 */
const [, milton] = CUSTOMERS
/**
 * Derived from the two lists, so the converter below can read only fields that both customers and
 * suppliers have.
 */
type Partner = (typeof CUSTOMERS)[number] | (typeof SUPPLIERS)[number]

/** Creates a contact from one of the company's customers or suppliers. */
function toSampleContact({ name, company, email, phone, address }: Partner): Partial<Contact> {
  // Takes at most two words from a name. Anything after the second is dropped: "Ada Mary Fenwick"
  // would become "Ada" and "Mary". A single word leaves the last name empty.
  const [first_name = '', last_name = ''] = name.split(' ')
  // The city is the same for all customers and suppliers, and a missing company becomes an empty
  // string.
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

const createContactFromFullName = (name: string, rest: Partial<Contact>): Partial<Contact> => {
  // Splits at single spaces as above, so the names passed in need to have two words.
  const [first_name = '', last_name = ''] = name.split(' ')
  // The rest comes last, so a first or last name in it would replace the one from the full name.
  return { first_name, last_name, ...rest }
}

/**
 * Completes an address with the top-level domain "example", which is reserved for such uses, so no
 * real mailbox can be meant. A domain written as "harborstreet" becomes "harborstreet.example".
 */
const toExampleEmailAddress = (address: string) => `${address}.example`

/** The company's contacts. Joan Milton is in the list twice, so that merging can be tried. */
export const CONTACTS: Partial<Contact>[] = [
  ...CUSTOMERS.map(toSampleContact),
  ...SUPPLIERS.map((supplier): Partial<Contact> => ({
    ...toSampleContact(supplier),
    type: 'vendor',
  })),
  // The phone assistant has created this duplicate, because Joan called from an unknown number.
  {
    ...createContactFromFullName('Joan Milton', { phone: milton.phone, source: 'phone' }),
    notes: 'Water over the loading door. Call back before five.',
    created_at: dateTimeFromNow(-1, '21:43'),
  },
  {
    company: 'Harbor Street Residents',
    email: toExampleEmailAddress('board@harborstreet'),
    type: 'other',
  },
  createContactFromFullName('Signe Lindqvist', {
    phone: '(555) 010-0302',
    type: 'personal',
    visibility: 'personal',
    notes: 'Has the spare key to the yard.',
  }),
  createContactFromFullName('Luis Ferreira', {
    job_title: 'Scaffolder',
    phone: '(555) 010-0317',
    type: 'partner',
    visibility: 'personal',
    owner_id: tom.id,
    shared_with: [PEOPLE[0].id],
  }),
  createContactFromFullName('Anil Raman', {
    phone: '(555) 010-0325',
    type: 'personal',
    visibility: 'personal',
    owner_id: priya.id,
  }),
  createContactFromFullName('Amara Osei', {
    job_title: 'Site manager',
    company: 'Whitfield Homes',
    email: toExampleEmailAddress('amara@whitfield'),
    phone: '(555) 010-0114',
    additional_phones: [{ label: 'Mobile', value: '(555) 010-0194' }],
  }),
  createContactFromFullName('Ben Milton', {
    job_title: 'Baker',
    company: 'Milton Bakery',
    email: toExampleEmailAddress('ben@miltonbakery'),
  }),
  createContactFromFullName('Grace Dunn', {
    job_title: 'Parish clerk',
    company: 'Dunmore Parish',
    phone: '(555) 010-0159',
  }),
  createContactFromFullName('Otto Brandt', {
    job_title: 'Surveyor',
    company: 'Brandt & Daughter',
    email: toExampleEmailAddress('otto@brandtsurveys'),
    phone: '(555) 010-0340',
    type: 'partner',
  }),
  createContactFromFullName('Carla Mendes', {
    job_title: 'Electrician',
    company: 'Mendes Electric',
    email: toExampleEmailAddress('carla@mendeselectric'),
    phone: '(555) 010-0351',
    type: 'partner',
  }),
  createContactFromFullName('Hugo Lang', {
    job_title: 'Property manager',
    company: 'Quayside Rentals',
    email: toExampleEmailAddress('hugo@quayside'),
    phone: '(555) 010-0362',
    type: 'lead',
  }),
  createContactFromFullName('Mina Farouk', {
    email: toExampleEmailAddress('mina.farouk@mail'),
    phone: '(555) 010-0373',
    type: 'lead',
  }),
  createContactFromFullName('Peter Voss', {
    company: 'Voss Garage',
    email: toExampleEmailAddress('peter@vossgarage'),
    phone: '(555) 010-0384',
    type: 'lead',
  }),
  createContactFromFullName('Ruth Adeyemi', {
    company: 'Little Oaks Nursery',
    email: toExampleEmailAddress('ruth@littleoaks'),
    phone: '(555) 010-0395',
    type: 'lead',
  }),
  createContactFromFullName('Sofia Berg', {
    email: toExampleEmailAddress('sofia.berg@mail'),
    phone: '(555) 010-0406',
  }),
  createContactFromFullName('Daniel Cho', {
    email: toExampleEmailAddress('daniel.cho@mail'),
    phone: '(555) 010-0417',
  }),
  createContactFromFullName('Elena Petrova', {
    company: 'Harbor Cafe',
    email: toExampleEmailAddress('elena@harborcafe'),
    phone: '(555) 010-0428',
  }),
  createContactFromFullName('Frank Moss', {
    phone: '(555) 010-0439',
    status: 'inactive',
    notes: 'Moved away.',
  }),
  createContactFromFullName('Isla Quinn', {
    email: toExampleEmailAddress('isla.quinn@mail'),
    type: 'lead',
  }),
  createContactFromFullName('Jonas Weber', {
    job_title: 'Crane driver',
    company: 'Weber Lifting',
    phone: '(555) 010-0450',
    type: 'vendor',
  }),
  createContactFromFullName('Kira Sato', {
    job_title: 'Insurance adviser',
    company: 'Northlight Insurance',
    email: toExampleEmailAddress('kira@northlight'),
    phone: '(555) 010-0461',
    type: 'partner',
  }),
  createContactFromFullName('Leo Marsh', {
    email: toExampleEmailAddress('leo.marsh@mail'),
    phone: '(555) 010-0472',
  }),
  createContactFromFullName('Nadia Haddad', {
    phone: '(555) 010-0483',
    type: 'personal',
    visibility: 'personal',
  }),
  createContactFromFullName('Oscar Hill', {
    company: 'Hill Farm',
    email: toExampleEmailAddress('oscar@hillfarm'),
    phone: '(555) 010-0494',
    type: 'lead',
  }),
  // A personal contact that only Dana can see.
  createContactFromFullName('Theo Whitfield', {
    phone: '(555) 010-0505',
    visibility: 'personal',
    owner_id: 14,
  }),
]
