import {
  readAnyValue,
  toObjectOrEmpty,
  list,
  optional,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import {
  MAX_LINE_LENGTH,
  MAX_TEXT_LENGTH,
  type ActionField,
  type ActionForm,
} from '../workspace/actionForm.ts'
import type { Detail } from '../workspace/workspaceConfig.ts'
import { formatValue } from '../workspace/records.ts'

export type PracticeProvider = 'clio' | 'opendental'

/**
 * Current data of a record in the external service, such as a client or an appointment. Our service
 * never stores it.
 */
const readLiveRecord = object({
  provider_id: textId,
  name: text,
  status: text,
  owner: text,
  due_at: text,
  updated_at: text,
  description: text,
  fields: list(object({ name: text, value: readAnyValue })),
  /** Identifies the record in later requests. */
  selection: readAnyValue,
})

export type LiveRecord = Read<typeof readLiveRecord>

export const readLiveResult = object({
  records: list(readLiveRecord),
  summary: optional(toObjectOrEmpty),
  coverage: text,
  checked_at: text,
  provider_url: text,
  timezone: text,
})

export type LiveResult = Read<typeof readLiveResult>

/** Parameters for loading records, such as clients or appointments, from the external service. */
export interface Lookup {
  view: string
  q?: string
  start_date?: string
  end_date?: string
  selection?: unknown
}

export const VIEW_LABELS: Record<string, string> = {
  matters: 'Matters',
  contacts: 'Contacts',
  tasks: 'Tasks',
  calendar: 'Calendar',
  time: 'Time',
  documents: 'Documents',
  appointments: 'Appointments',
  patients: 'Patient lookup',
  recalls: 'Recalls',
  balance: 'Balances',
  treatment: 'Treatment plans',
}

const HELP =
  'Load a live view for common tasks, then review changes before submitting. Sensitive rows remain outside general summaries. Scheduled updates retain only checked-window counts.'

/**
 * Law firms use Clio, and dental practices Open Dental. `views` always have a tab. Treatment plans
 * only have one while they are open.
 */
export const PRACTICES = {
  clio: {
    title: 'Clio',
    note: 'Matters, tasks and time',
    views: ['matters', 'contacts', 'tasks', 'calendar', 'time', 'documents'],
    person: 'Responsible',
    placeholder: 'Name or description…',
    help: `Use Clio for full editing. ${HELP}`,
  },
  opendental: {
    title: 'Open Dental',
    note: 'Appointments and practice follow-up',
    views: ['appointments', 'patients', 'recalls', 'balance'],
    person: 'Provider',
    placeholder: 'Reference or status…',
    help: `Use Open Dental for full editing. ${HELP} Patient references are masked; verify the reference in Open Dental before changing a record. Open Dental is a desktop application, so no web record links are invented.`,
  },
} as const

export const hasDateRangeFields = (view: string) =>
  ['calendar', 'time', 'appointments', 'recalls'].includes(view)

export const hasSearchField = (view: string) => view !== 'balance' && view !== 'treatment'

type ActionName = 'task' | 'time' | 'calendar' | 'confirm' | 'reschedule' | 'note' | 'recall'

const ACTIONS: Record<ActionName, { label: string; fields: ActionField[] }> = {
  task: {
    label: 'Add task',
    fields: [
      { name: 'name', label: 'Task name' },
      { name: 'due_at', label: 'Due date', type: 'date' },
      { name: 'description', label: 'Description', type: 'area' },
    ],
  },
  time: {
    label: 'Log time',
    fields: [
      { name: 'date', label: 'Date', type: 'date' },
      { name: 'duration_hours', label: 'Hours', type: 'number' },
      { name: 'description', label: 'Description', type: 'area' },
    ],
  },
  calendar: {
    label: 'Add calendar entry',
    fields: [
      { name: 'summary', label: 'Title' },
      { name: 'start_at', label: 'Start · profile time zone', type: 'datetime-local' },
      { name: 'end_at', label: 'End · profile time zone', type: 'datetime-local' },
    ],
  },
  confirm: { label: 'Confirm appointment', fields: [] },
  reschedule: {
    label: 'Reschedule',
    fields: [
      {
        name: 'appointment_at',
        label: 'New time · provider local time',
        type: 'datetime-local',
      },
      { name: 'operatory_id', label: 'Operatory ID', type: 'number' },
    ],
  },
  note: {
    label: 'Add service note',
    fields: [{ name: 'note', label: 'Service note (appended)', type: 'area' }],
  },
  recall: {
    label: 'Update recall date',
    fields: [{ name: 'date_due', label: 'Due date', type: 'date' }],
  },
}

/** Actions for the records of each view. Records of other views can't be changed. */
const VIEW_ACTIONS: Record<PracticeProvider, Record<string, ActionName[]>> = {
  clio: { matters: ['task', 'time', 'calendar'] },
  opendental: {
    appointments: ['confirm', 'reschedule'],
    patients: ['note'],
    recalls: ['recall'],
  },
}

/** Returns the forms for changing a client, a patient or another record, depending on the view. */
export function getRecordActionForms(
  provider: PracticeProvider,
  view: string,
  { name, selection }: LiveRecord,
  timezone: string | undefined,
): ActionForm[] {
  const zone = provider === 'clio' ? ` · ${timezone || 'your profile time zone'}` : ''
  return (VIEW_ACTIONS[provider][view] ?? []).map((action) => {
    const { label, fields } = ACTIONS[action]
    return {
      action,
      label,
      target: name + zone,
      fields: fields.map((field) => ({
        ...field,
        maxLength: field.type === 'area' ? MAX_TEXT_LENGTH : MAX_LINE_LENGTH,
      })),
      values: Object.fromEntries(fields.map((field) => [field.name, ''])),
      toArguments: (values) => ({ selection, ...toActionArguments(action, values) }),
    }
  })
}

const NUMBERS = ['duration_hours', 'operatory_id']

/**
 * Converts the values of a form to arguments for the service. Numbers are sent as numbers, and the
 * new time of an appointment as "2024-05-01 14:30:00".
 */
export function toActionArguments(action: string, values: Record<string, string>) {
  return Object.fromEntries(
    Object.entries(values).map(([name, value]) => {
      if (NUMBERS.includes(name)) return [name, Number(value)]
      const isNewTime = action === 'reschedule' && name === 'appointment_at'
      return [name, isNewTime ? `${value.replace('T', ' ')}:00` : value]
    }),
  )
}

/**
 * Returns the values that the user reviews before a change runs. Leaves out `selection`, which only
 * the service understands.
 */
export const formatActionValuesForReview = (values: Record<string, unknown>): Detail[] =>
  Object.entries(values)
    .filter(([name]) => name !== 'selection')
    .map(([name, value]) => [name.replaceAll('_', ' '), formatValue(value)])
