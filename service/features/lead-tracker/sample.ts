/*
 * Builds the sample leads once, when the module loads, with dates relative to that moment. LEADS
 * starts with one lead for each job, whose stage follows its quote: an accepted quote gives "won"
 * with a closing date, any other gives "quoted" with an expected close on the same day.
 * Handwritten leads follow, covering the other stages plus archived and deleted ones. CRM_LEADS is
 * kept apart under connection keys. Records are partial, so fields left out here have to be filled
 * in by whoever loads them. A saved list is matched by its title in businesses.ts, where its id is
 * replaced.
 */
import { CUSTOMERS, JOBS, PEOPLE } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { Lead } from './leads.ts'

/**
 * Taken by position, so the order of PEOPLE decides who gets which lead. The first person is
 * assigned to the job leads except one, and the second gets the job named by OAK_LANE. Handwritten
 * leads name no assigned user.
 */
const [maya, tom] = PEOPLE
/**
 * Also taken by position, skipping the first customer. If CUSTOMERS is reordered, the gutters,
 * garage roof and awning leads silently get another customer's contact details, since their titles
 * and amounts are written out below.
 */
const [, milton, dunmore, hale] = CUSTOMERS
/**
 * Compared with the job's name by exact text. If that job is renamed in the company data without
 * changing this constant, its lead goes to the first person instead and no error appears.
 */
const OAK_LANE = 'Oak Lane repair'

/**
 * Copies just the contact details, so the caller supplies the title, stage and money. A customer
 * without a company gets an empty string, not undefined. The result is spread into a larger
 * object, where properties written after the spread would replace these and properties written
 * before it would be replaced. The awning lead puts its title first, which works because no title
 * is returned here.
 */
const createLeadFromCustomer = ({
  company,
  name,
  email,
  phone,
}: (typeof CUSTOMERS)[number]): Partial<Lead> => ({
  company: company ?? '',
  contact_name: name,
  email,
  phone,
})

/**
 * The company's sample leads: customers with a job, and people who have only sent an inquiry so
 * far.
 */
export const LEADS: Partial<Lead>[] = [
  ...JOBS.map(({ name, customer, quote }): Partial<Lead> => ({
    ...createLeadFromCustomer(customer),
    title: name,
    deal_value: quote.amount,
    assigned_user_id: name === OAK_LANE ? tom.id : maya.id,
    updated_at: dateTimeFromNow(quote.sentIn),
    ...(quote.status === 'accepted'
      ? { stage: 'won', closed_at: dateFromNow(quote.endsIn) }
      : {
          stage: 'quoted',
          expected_close: dateFromNow(quote.endsIn),
          next_action: 'Call about the quote',
        }),
  })),
  {
    ...createLeadFromCustomer(dunmore),
    title: 'Parish hall gutters',
    requirement: 'New gutters before the spring fair.',
    source: 'service_request',
    next_action: 'Call back about a visit',
    follow_up_at: dateTimeFromNow(-1, '10:00'),
    updated_at: dateTimeFromNow(-1, '08:15'),
  },
  {
    ...createLeadFromCustomer(hale),
    title: 'Garage roof',
    stage: 'won',
    deal_value: 3150,
    closed_at: dateFromNow(-20),
    updated_at: dateTimeFromNow(-20),
  },
  {
    title: 'Quayside apartments: yearly care',
    company: 'Quayside Rentals',
    contact_name: 'Hugo Lang',
    email: 'hugo@quayside.example',
    phone: '(555) 010-0362',
    stage: 'qualified',
    requirement: 'Inspections for six houses, each spring and fall.',
    deal_value: 5200,
    expected_close: dateFromNow(30),
    next_action: 'Send the care plan',
    follow_up_at: dateTimeFromNow(2, '09:30'),
    updated_at: dateTimeFromNow(-2),
    saved_lists: [{ id: 31, title: 'Landlords near the harbor' }],
  },
  {
    title: 'New lead',
    contact_name: 'Mina Farouk',
    email: 'mina.farouk@mail.example',
    phone: '(555) 010-0373',
    requirement: 'A leak beside the skylight.',
    source: 'website_chat',
    updated_at: dateTimeFromNow(-3),
  },
  {
    title: 'Garage door canopy',
    company: 'Voss Garage',
    contact_name: 'Peter Voss',
    email: 'peter@vossgarage.example',
    phone: '(555) 010-0384',
    stage: 'contacted',
    next_action: 'Measure the canopy on Thursday',
    source: 'jobnimbus',
    updated_at: dateTimeFromNow(-4),
    sources: [
      {
        provider: 'jobnimbus',
        connection_key: 'jobnimbus:main',
        resource_type: 'contact',
        remote_id: 'jn-20418',
        remote_status: 'Estimating',
        label: 'JobNimbus',
        available: true,
        verified_at: dateTimeFromNow(-1, '07:00').replace('T', ' ').slice(0, 19),
        crm_owner: { state: 'assigned', name: 'Tom Okafor', role: 'Sales rep' },
        fields: { first_name: 'Peter', last_name: 'Voss', lead_source: 'Yard sign', tags: '' },
      },
      {
        provider: 'hubspot',
        connection_key: 'hubspot:main',
        resource_type: 'contact',
        remote_id: '88120',
        label: 'HubSpot',
        available: false,
        verified_at: null,
        fields: {},
      },
    ],
  },
  {
    title: 'Nursery play shed',
    company: 'Little Oaks Nursery',
    contact_name: 'Ruth Adeyemi',
    email: 'ruth@littleoaks.example',
    stage: 'contacted',
    budget: 1800,
    next_action: 'Ask for photos',
    follow_up_at: dateTimeFromNow(-3, '14:00'),
    updated_at: dateTimeFromNow(-6),
  },
  {
    title: 'Villa Azul terrace',
    company: 'Harbor Cafe',
    contact_name: 'Elena Petrova',
    email: 'elena@harborcafe.example',
    stage: 'qualified',
    currency: 'EUR',
    deal_value: 7400,
    expected_close: dateFromNow(45),
    next_action: 'Find out what the ferry costs',
    updated_at: dateTimeFromNow(-7),
  },
  {
    title: 'Hill Farm barn',
    company: 'Hill Farm',
    contact_name: 'Oscar Hill',
    email: 'oscar@hillfarm.example',
    stage: 'lost',
    deal_value: 14_600,
    closed_at: dateFromNow(-48),
    lost_reason: 'His cousin does it.',
    updated_at: dateTimeFromNow(-48),
  },
  {
    title: 'Bakery awning',
    ...createLeadFromCustomer(milton),
    stage: 'won',
    deal_value: 1240,
    closed_at: dateFromNow(-62),
    updated_at: dateTimeFromNow(-62),
  },
  {
    title: 'Solar panels for a shed',
    contact_name: 'Isla Quinn',
    email: 'isla.quinn@mail.example',
    archived_at: dateTimeFromNow(-14),
    updated_at: dateTimeFromNow(-30),
  },
  {
    title: 'Win a free roof!!!',
    email: 'prize@lucky-roofs.example',
    deleted_at: dateTimeFromNow(-2),
    updated_at: dateTimeFromNow(-2),
  },
]

/**
 * Sample leads that only exist in a CRM until they are imported. The keys identify the connection
 * to the CRM.
 */
export const CRM_LEADS: Record<string, Partial<Lead>[]> = {
  'hubspot:main': [
    {
      title: 'Boathouse roof',
      company: 'Alder Rowing Club',
      contact_name: 'Ines Calloway',
      email: 'ines@alderrowing.example',
      phone: '(555) 010-0411',
      requirement: 'Felt roof with a leak above the workshop.',
    },
  ],
  'zoho:main': [
    {
      title: 'Ropewalk studios: flat roof',
      company: 'Ropewalk Studios',
      contact_name: 'Bram Okafor',
      email: 'bram@ropewalk.example',
      phone: '(555) 010-0418',
      requirement: 'A second opinion on a flat roof from 1998.',
    },
  ],
}
