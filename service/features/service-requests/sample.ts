/*
 * Builds the sample requests with which the table in `requests.ts` starts. A few are written out
 * with conversations and history, many more are expanded from short rows, and two are spam.
 * Customers, people and jobs come from the shared company data, so names and amounts agree with
 * it. Dates are computed relative to the present when the module loads, so the samples keep their
 * age whenever the program starts. Fields may be left out, because `requests.ts` gives the table
 * default values as well.
 */
import { CUSTOMERS, JOBS, PEOPLE } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { ServiceRequest } from './requests.ts'

/**
 * Taken by position, so reordering `CUSTOMERS` would attach these requests, and the names
 * mentioned in their conversations, to other customers.
 */
const [whitfield, milton, dunmore, hale] = CUSTOMERS
/**
 * Skips the first person. `tom` and `priya` are assigned to requests below, and the id of `priya`
 * also marks who has claimed one.
 */
const [, tom, priya] = PEOPLE
/**
 * The first job provides the subject, the requested service and the amount of one quote request,
 * so that request stays in line with the job.
 */
const [harborStreet] = JOBS

/**
 * Renames a customer's contact details to the field names of a request. The values are copied as
 * text, so a request isn't linked to the customer by an id.
 */
const getCustomerFields = ({
  name,
  phone,
  email,
}: (typeof CUSTOMERS)[number]): Partial<ServiceRequest> => ({
  client_name: name,
  client_phone: phone,
  client_email: email,
})

/** Creates an entry in the history of a customer's request. */
const createRequestActivity = (
  id: number,
  user_name: string,
  action: string,
  created_at: string,
  new_value: string | null = null,
) => ({ id, user_name, action, new_value, notes: null, created_at })

/** Sample customer requests with individual details. */
const DETAILED_REQUESTS: Partial<ServiceRequest>[] = [
  {
    ...getCustomerFields(milton),
    request_type: 'support',
    priority: 'urgent',
    subject: 'Water over the loading door',
    description: 'The old gutter overflows. The floor inside is wet.',
    source: 'phone',
    created_at: dateTimeFromNow(-1, '21:40'),
    conversation: [
      {
        role: 'assistant',
        content: 'Brightwater Roofing, this is Quorvin. How can I help?',
        timestamp: dateTimeFromNow(-1, '21:40'),
      },
      {
        role: 'caller',
        content: 'It’s Joan from the bakery. Water is coming in over the loading door.',
        timestamp: dateTimeFromNow(-1, '21:41'),
      },
      {
        role: 'assistant',
        content: 'I’ll tell Maya right away. Is there anything electrical near the water?',
        timestamp: dateTimeFromNow(-1, '21:41'),
      },
      {
        role: 'caller',
        content: 'No. But we’re getting a flour delivery at five.',
        timestamp: dateTimeFromNow(-1, '21:42'),
      },
    ],
  },
  {
    ...getCustomerFields(dunmore),
    request_type: 'quote',
    subject: 'Gutters for the parish hall',
    description: 'They want a price before the spring fair.',
    source: 'email',
    created_at: dateTimeFromNow(-1, '08:10'),
    conversation: [
      {
        role: 'client',
        content:
          'Dear Ms. Lindqvist,\n\nThe chapel looks wonderful. Could you also replace the gutters on the parish hall before the spring fair?\n\nPaul Garrow',
        timestamp: dateTimeFromNow(-1, '08:10'),
      },
    ],
  },
  {
    ...getCustomerFields(whitfield),
    request_type: 'appointment',
    status: 'confirmed',
    subject: 'Choose the color of the shingles',
    created_at: dateTimeFromNow(-3, '11:25'),
    read_at: dateTimeFromNow(-3, '11:50'),
    preferred_date: 'Any morning',
    confirmed_date: dateFromNow(2),
    confirmed_time: '10:30',
    integrations: {
      calendar: { synced: true, provider: 'google' },
      ticketing: { synced: false, provider: '' },
      crm: { synced: true, provider: 'jobnimbus' },
      reply: { sent: true, method: 'email' },
    },
    activity: [
      createRequestActivity(
        2,
        priya.name,
        'status_changed',
        dateTimeFromNow(-3, '12:05'),
        'confirmed',
      ),
      createRequestActivity(1, 'Quorvin', 'created', dateTimeFromNow(-3, '11:25')),
    ],
  },
  {
    ...getCustomerFields(whitfield),
    request_type: 'quote',
    status: 'waiting',
    priority: 'high',
    subject: harborStreet.name,
    description: 'Dana would also like a quote with copper flashing.',
    source: 'email',
    source_reference_type: 'website_form',
    services_requested: harborStreet.kind,
    budget_range: '$10,000 to $13,000',
    quote_amount: harborStreet.quote.amount,
    created_at: dateTimeFromNow(-4, '15:20'),
    read_at: dateTimeFromNow(-4, '15:42'),
    assigned_staff_name: priya.name,
    conversation: [
      {
        role: 'client',
        content: 'Could you also tell me what copper flashing would cost?',
        timestamp: dateTimeFromNow(-4, '15:20'),
      },
    ],
  },
  {
    ...getCustomerFields(hale),
    request_type: 'appointment',
    subject: 'Look at the garage roof',
    description: 'Two shingles came down in the wind.',
    source: 'widget',
    created_at: dateTimeFromNow(-1, '17:05'),
    preferred_date: dateFromNow(3),
    preferred_time: 'after 3 PM',
    conversation: [
      {
        role: 'client',
        content: 'Two shingles came down. Can someone come by?',
        timestamp: dateTimeFromNow(-1, '17:04'),
      },
      {
        role: 'assistant',
        content: 'Of course. Which day works for you?',
        timestamp: dateTimeFromNow(-1, '17:04'),
      },
    ],
  },
  {
    request_type: 'general_inquiry',
    subject: 'Do you repair slate?',
    client_name: 'Unknown caller',
    client_phone: '(555) 010-0466',
    source: 'phone',
    created_at: dateTimeFromNow(-2, '13:15'),
    conversation: [
      {
        role: 'caller',
        content: 'Do you repair slate roofs, too? I’ll call again.',
        timestamp: dateTimeFromNow(-2, '13:15'),
      },
    ],
  },
]

/**
 * One row of the compact list below. `REQUESTS` takes the values apart by position, so the order
 * here, in the rows and in that destructuring must be the same. Everything else about such a
 * request, such as its dates and its assignee, is derived from the row's index. Inserting a row
 * therefore shifts the details of all rows after it.
 */
type Line = [
  type: ServiceRequest['request_type'],
  status: ServiceRequest['status'],
  source: ServiceRequest['source'],
  customer: (typeof CUSTOMERS)[number],
  subject: string,
]

/** Older sample requests of customers, newest first. */
const OLDER_REQUESTS: Line[] = [
  ['staff_message', 'requested', 'phone', milton, 'Please call back before noon'],
  ['complaint', 'in_progress', 'email', hale, 'Nails in the driveway'],
  ['follow_up', 'requested', 'manual', dunmore, 'One year after the chapel roof'],
  ['support', 'in_progress', 'phone', milton, 'The downspout is loose'],
  ['appointment', 'requested', 'widget', whitfield, 'Measure the chimney'],
  ['quote', 'requested', 'email', hale, 'Skylight over the stairs'],
  ['general_inquiry', 'waiting', 'chat', whitfield, 'Which shingles are the quietest?'],
  ['appointment', 'confirmed', 'phone', milton, 'Visit the bakery before opening'],
  ['support', 'waiting', 'widget', hale, 'Moss on the north side'],
  ['quote', 'in_progress', 'phone', dunmore, 'Snow guards for the hall'],
  ['staff_message', 'resolved', 'phone', whitfield, 'The gate code has changed'],
  ['appointment', 'no_show', 'email', hale, 'Show the sample shingles'],
  ['general_inquiry', 'resolved', 'email', dunmore, 'Insurance papers for the parish'],
  ['support', 'resolved', 'phone', milton, 'A drip over the oven room'],
  ['appointment', 'completed', 'chat', whitfield, 'Walk over the roof together'],
  ['quote', 'cancelled', 'widget', hale, 'A green roof for the shed'],
  ['complaint', 'resolved', 'phone', milton, 'The van stood in the delivery lane'],
  ['support', 'completed', 'email', dunmore, 'A slate slipped after the storm'],
  ['general_inquiry', 'completed', 'widget', hale, 'Do you work on Saturdays?'],
  ['quote', 'completed', 'email', dunmore, 'The chapel roof'],
  ['appointment', 'cancelled', 'phone', milton, 'Check the attic'],
  ['follow_up', 'completed', 'manual', hale, 'Is the garage still dry?'],
  ['support', 'cancelled', 'chat', whitfield, 'A noise in the gutter'],
  ['general_inquiry', 'resolved', 'phone', whitfield, 'How long does a roof take?'],
  ['staff_message', 'completed', 'email', milton, 'Cake for the crew'],
  ['quote', 'resolved', 'phone', whitfield, 'Gutter guards'],
  ['appointment', 'completed', 'widget', dunmore, 'Hand over the chapel'],
  ['support', 'resolved', 'manual', hale, 'The ladder left a mark'],
  ['general_inquiry', 'completed', 'chat', milton, 'Do you have a certificate?'],
  ['follow_up', 'resolved', 'manual', whitfield, 'Send the care instructions'],
  ['appointment', 'resolved', 'email', hale, 'Bring the invoice along'],
  ['quote', 'completed', 'widget', milton, 'A canopy for the back door'],
]

/**
 * The index keeps the two messages apart: the first comes from `growth1` and is two days old, the
 * second comes from `growth2` and is three days old. `is_spam` keeps them out of the inbox and its
 * counts.
 */
const SPAM: Partial<ServiceRequest>[] = ['First place on every search page!', 'Cheap leads'].map(
  (subject, index) => ({
    subject,
    is_spam: true,
    source: 'email',
    client_name: 'Growth Team',
    client_email: `growth${index + 1}@deals.example`,
    created_at: dateTimeFromNow(-2 - index, '04:12'),
  }),
)

/**
 * Repeats the closed statuses of `requests.ts`, and both lists must be kept the same. That module
 * imports this one, so only a type is imported from there. Importing the set as a value would
 * create a cycle in which `REQUESTS` could be built before the set exists.
 */
const CLOSED_STATUSES = new Set(['resolved', 'completed', 'cancelled', 'no_show'])

/**
 * The order of this list isn't by date: the detailed requests come first and spam comes last. The
 * endpoint sorts requests itself when it lists them.
 */
export const REQUESTS: Partial<ServiceRequest>[] = [
  ...DETAILED_REQUESTS,
  ...OLDER_REQUESTS.map(([request_type, status, source, customer, subject], index) => {
    // Spreads the rows over the past weeks at about five requests in four days. Index 0 and 1 both
    // give -2, index 2 gives -3, and index 31, the last one, gives -26. As the index grows, the
    // days never move forward, which keeps the rows newest first by day.
    const days = -2 - Math.floor(index * 0.8)
    // The hour runs from 08:20 to 16:20 and starts again after nine rows, so index 10 gives 09:20.
    // Reading at 18:00 the same day is therefore always later than creation. The first five rows
    // stay unread. A closed request was closed four days after it was created, but yesterday at
    // the latest: for -10 that is -6, while -2 would give 2, a day in the future, and becomes -1.
    // Index 3, 8, 13 and so on are assigned to `tom`.
    return {
      ...getCustomerFields(customer),
      request_type,
      status,
      source,
      subject,
      created_at: dateTimeFromNow(days, `${String(8 + (index % 9)).padStart(2, '0')}:20`),
      read_at: index > 4 ? dateTimeFromNow(days, '18:00') : null,
      ...(CLOSED_STATUSES.has(status) && {
        closed_at: dateTimeFromNow(Math.min(-1, days + 4), '16:00'),
      }),
      ...(index % 5 === 3 && { assigned_staff_name: tom.name }),
    }
  }),
  ...SPAM,
]

/** The sample request that Priya is handling, identified by its subject. */
export const CLAIMED = { subject: 'Gutters for the parish hall', by: priya.id }
