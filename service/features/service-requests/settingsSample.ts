/*
 * Supplies the starting data for the request settings: the reception settings, the targets offered
 * for each tool, and the CRM's contact defaults and sales reps. It consists of constants that are
 * built once on loading from the company's people. The settings feature copies `RECEPTION` before
 * using it but reads the other lists directly, so those must not be changed in place.
 */
import { getEmployeeEmail, PEOPLE } from '../../company/company.ts'

/**
 * Taken by position, so a different order in `PEOPLE` changes who receives alerts, calls and leads
 * in this sample.
 */
const [maya, tom, priya] = PEOPLE

interface Recipient {
  user_id: number
  email: boolean
}

/**
 * The index signature admits further fields, such as the hours, which are kept and returned
 * without being checked. A destination without `recipient_user_id` belongs to no user and doesn't
 * appear in anyone's own phone status.
 */
interface TransferDestination {
  label: string
  number: string
  recipient_user_id?: number
  [field: string]: unknown
}

/**
 * Spread first into each destination, so that fields written after it win: “Crew on site” keeps
 * the days and time zone but is open from 07:00 to 15:30.
 */
const OFFICE_HOURS = {
  availability: 'scheduled',
  message_email: true,
  notify_team: true,
  timezone: 'America/Los_Angeles',
  open: '08:00',
  close: '17:00',
  days: [1, 2, 3, 4, 5],
}

/** Sample settings: who is notified of customers' calls and emails, and who takes calls. */
export const RECEPTION = {
  revision: 3,
  recipients: {
    phone: [maya, tom].map(({ id }): Recipient => ({ user_id: id, email: id === maya.id })),
    email: [priya].map(({ id }): Recipient => ({ user_id: id, email: true })),
  },
  reminder_frequency: 'daily',
  transfer: {
    enabled: true,
    destinations: [
      {
        ...OFFICE_HOURS,
        label: 'Estimates',
        number: '+15550100411',
        recipient_user_id: maya.id,
      },
      {
        ...OFFICE_HOURS,
        label: 'Crew on site',
        number: '+15550100412',
        recipient_user_id: tom.id,
        open: '07:00',
        close: '15:30',
      },
    ] as TransferDestination[],
  },
  manager_ids: [] as number[],
}

/**
 * A chosen target is checked by `id` within its provider's list, so an id needs to be unique only
 * there; `contacts` occurs under two providers.
 */
interface Target {
  id: string
  name: string
  primary?: boolean
}

/** The places in other tools to which customers' requests can be copied, by provider. */
export const TARGETS: Record<'ticketing' | 'crm', Record<string, Target[]>> = {
  ticketing: {
    jobnimbus: [
      { id: 'jobs:service', name: 'Automatic Jobs · Service', primary: true },
      { id: '412', name: 'Automatic Tasks · Call back' },
    ],
    trello: [
      { id: 'crew-board', name: 'The crew’s board' },
      { id: 'repairs', name: 'Repairs' },
    ],
    jira: [{ id: 'WEB', name: 'Website' }],
    asana: [{ id: 'spring', name: 'Spring' }],
  },
  crm: {
    jobnimbus: [
      { id: 'contacts', name: 'Contacts only', primary: true },
      { id: 'jobs:lead', name: 'Automatic Jobs · Lead' },
    ],
    hubspot: [{ id: 'contacts', name: 'Contacts' }],
    zoho: [{ id: 'leads', name: 'Leads' }],
    jobber: [{ id: 'clients', name: 'Clients' }],
  },
}

/**
 * `record_type` alone doesn't identify an entry, since type 1 occurs with status 11 and with
 * status 12.
 */
export const CONTACT_DEFAULTS = [
  { record_type: 1, record_type_name: 'Customer', status: 11, status_name: 'Lead' },
  { record_type: 1, record_type_name: 'Customer', status: 12, status_name: 'Prospect' },
  { record_type: 2, record_type_name: 'Parish', status: 21, status_name: 'New' },
]

/** Sales reps in the connected CRM. The email address of the last one doesn't match any user. */
export const SALES_REPS = [
  { id: 'rep-maya', name: maya.name, email: getEmployeeEmail(maya) },
  { id: 'rep-priya', name: priya.name, email: getEmployeeEmail(priya) },
  { id: 'rep-tomas', name: 'T. Okafor', email: 'tom.okafor@mail.example' },
]
