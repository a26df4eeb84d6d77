/*
 * Builds the sample workflows with their run logs, and the log entries added while the service
 * runs. One factory fills in a complete successful run from an id and an age, and callers override
 * just the fields that differ. Default sender, duration and lead number follow from the id, so
 * rebuilding an entry with the same id gives the same values. Start times are worked out when an
 * entry is built, which for the sample history is when the module loads.
 */
import { getIsoTimeMinutesAgo, formatLocalSqlDateTime } from '../../company/dates.ts'

export interface Log {
  id: number
  status: 'completed' | 'failed' | 'running'
  from_name: string
  from: string
  subject: string
  started_at: string
  steps: { step: string; success: boolean }[]
  /**
   * Null if the run saved no lead, as after a failure or when the email became a service request.
   */
  lead_created_id: number | null
  email_sent: boolean
  calendar_event_id: string | null
  error_message: string
  /**
   * Null while the run is in progress.
   */
  duration_sec: number | null
  notification_only: boolean
  crm_summary: string
}

export interface Process {
  id: number
  slug: string
  name: string
  description: string
  words: string[]
  is_active: boolean
  steps: { id: string; name: string }[]
  roles: string[]
  user_ids: number[]
  logs: Log[]
}

const HOUR_MINUTES = 60

const SENDERS = [
  ['Joan Milton', 'joan@miltonbakery.example', 'Quote for new gutters'],
  ['Edwin Hale', 'hale@mail.example', 'RFQ: garage roof'],
  ['', 'office@dunmore.example', 'Estimate for the chapel'],
] as const

/**
 * The id picks the sender by remainder: id 58 gives 58 % 3 = 1, so Edwin Hale, with a duration of
 * 4 + 3 = 7 seconds and lead 458. `extraFields` is spread last, so it wins over the defaults.
 */
const createSampleWorkflowLog = (
  id: number,
  ageInMinutes: number,
  extraFields: Partial<Log> = {},
): Log => {
  const [from_name, from, subject] = SENDERS[id % SENDERS.length]!
  return {
    ...{ id, from_name, from, subject },
    status: 'completed',
    started_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(ageInMinutes)),
    steps: ['Capture', 'Read', 'Save lead', 'Notify'].map((step) => ({ step, success: true })),
    lead_created_id: 400 + id,
    email_sent: true,
    calendar_event_id: null,
    error_message: '',
    duration_sec: 4 + (id % 5),
    notification_only: false,
    crm_summary: 'Saved as a lead',
    ...extraFields,
  }
}

/**
 * Creates the log entry for a sample email that has just arrived. The email contains one of the
 * words that trigger the workflow, and becomes a service request.
 */
export const createWorkflowLogForNewEmail = (id: number, { words, steps }: Process) =>
  createSampleWorkflowLog(id, 0, {
    subject: `Please call me: ${words[0] ?? 'a question'}`,
    steps: steps.map(({ name }) => ({ step: name, success: true })),
    lead_created_id: null,
    crm_summary: 'Saved as a service request',
  })

/**
 * Finishes a run by building it again from its id with the default successful steps, then puts the
 * original start time back, since an age of 0 would move it to now. Other fields of the old entry
 * are dropped.
 */
export const toCompletedWorkflowLog = ({ id, started_at }: Log) => ({
  ...createSampleWorkflowLog(id, 0),
  started_at,
})

const STEPS = {
  capture: { id: 'capture', name: 'Read the email' },
  ai: { id: 'ai', name: 'Understand it' },
  lead: { id: 'lead', name: 'Save the lead' },
  notify: { id: 'notify', name: 'Tell subscribers' },
  email: { id: 'email', name: 'Confirm' },
}

/**
 * Logs are listed newest first, as readers take `logs[0]` for the latest. The generated history
 * counts down from id 58 to 3 and reaches from 20 to 625 hours back, one run every 11 hours.
 * Fields left out, such as `logs` or `roles`, have to be filled in by the table that loads these
 * samples.
 */
export const PROCESSES: Partial<Process>[] = [
  {
    slug: 'estimate-request',
    name: 'Estimate requests',
    description: 'Turns each price request into a lead and responds within minutes.',
    words: ['estimate', 'quote', 'RFQ'],
    is_active: true,
    steps: [STEPS.capture, STEPS.ai, STEPS.lead, STEPS.notify, STEPS.email],
    roles: ['admin'],
    logs: [
      createSampleWorkflowLog(60, 2, {
        status: 'running',
        duration_sec: null,
        steps: [],
        email_sent: false,
      }),
      createSampleWorkflowLog(59, 9 * HOUR_MINUTES, {
        status: 'failed',
        steps: [
          { step: 'Capture', success: true },
          { step: 'Save lead', success: false },
        ],
        lead_created_id: null,
        email_sent: false,
        error_message: 'The customer service did not answer: token qv-secret-41 was refused.',
        crm_summary: '',
      }),
      ...Array.from({ length: 56 }, (_, index) =>
        createSampleWorkflowLog(58 - index, (20 + index * 11) * HOUR_MINUTES),
      ),
    ],
  },
  {
    slug: 'meeting-request',
    name: 'Meeting requests',
    description: 'Finds a time for anyone who requests a visit.',
    words: ['appointment', 'meeting', 'visit'],
    is_active: true,
    steps: [STEPS.capture, STEPS.ai, STEPS.notify],
    roles: ['staff'],
  },
  {
    slug: 'tech-support',
    name: 'Tech support',
    description: 'Turns problems after a job into support requests.',
    words: ['leak', 'broken', 'support'],
    is_active: false,
    steps: [STEPS.capture, STEPS.ai, STEPS.notify],
  },
  {
    slug: 'catch-all',
    name: 'Catch-all',
    description: 'Makes sure someone sees requests that don’t match any other workflow.',
    is_active: false,
    steps: [STEPS.capture, STEPS.notify],
  },
]
