import { formatRecordDate, formatRecordDateTime } from '../workspace/dates.ts'
import type { ActionField, ActionForm } from '../workspace/actionForm.ts'
import type { ViewOption, WorkspaceView } from '../workspace/views.ts'
import type { RecordAction, WorkspaceConfig } from '../workspace/workspaceConfig.ts'
import { getRecordName, type WorkspaceRecord } from '../workspace/records.ts'

/** Everything that is specific to Jira or JobNimbus. */
export interface JobService extends Pick<WorkspaceConfig, 'title' | 'note' | 'groupFilter'> {
  /** The views that have a tab. The first one opens by default. */
  views: readonly [ViewWithTab, ...ViewWithTab[]]
  /** Whether the user can also open boards, which are listed in a menu. */
  hasBoards: boolean
  getDetails: (record: WorkspaceRecord) => [name: string, value: unknown][]
  /** Returns the buttons that change a record. */
  getChangeActions: (record: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
  getCreateForm: (view: WorkspaceView) => ActionForm | null
}

interface ViewWithTab extends ViewOption {
  tabLabel: string
  /** Heading above the names of the records. */
  recordNoun: string
}

export const getStatusDetails = (record: WorkspaceRecord): [string, unknown][] => [
  ['Status / column', record.status],
  ['Assigned to', record.assignee],
  ['Assigned by', record['assigned_by']],
]

export const getDateDetails = (record: WorkspaceRecord): [string, unknown][] => [
  ['Created', record.created_at && formatRecordDateTime(record.created_at)],
  ['Last modified', record.updated_at && formatRecordDateTime(record.updated_at)],
  ['Due date', record.due_at && formatRecordDate(record.due_at)],
  ['Days in status', record['days_in_status']],
  ['Comments', record.comments_count],
]

const ARGUMENT_LABELS: Record<string, string> = {
  ticket_key: 'Issue',
  comment: 'Comment',
  project_key: 'Project key',
  summary: 'Summary',
  description: 'Description',
  issue_type: 'Issue type',
  job_id: 'Job',
  new_status: 'New status',
  related_id: 'Related record',
  text: 'Note',
  name: 'Name',
  record_type_name: 'Workflow / type',
  status_name: 'Status',
  title: 'Task title',
  due_date: 'Due date',
  task_id: 'Task',
}

export const getArgumentLabel = (name: string) => ARGUMENT_LABELS[name] ?? name

export const createField = (name: string, settings: Partial<ActionField> = {}): ActionField => ({
  name,
  label: getArgumentLabel(name),
  ...settings,
})

export const createEmptyValues = (fields: readonly ActionField[]): Record<string, string> =>
  Object.fromEntries(fields.map(({ name }) => [name, '']))

interface ChangeForm extends Pick<ActionForm, 'action' | 'label' | 'fields'> {
  /** Name of the request argument for the record's ID. */
  idArgument: string
}

/**
 * Creates a button that opens a form for changing a record. The form displays the record's name in
 * a read-only field, and sends its ID as one of the `fixedArguments`.
 */
export const createChangeAction = (
  record: WorkspaceRecord,
  { action, label, idArgument, fields }: ChangeForm,
): RecordAction => ({
  label,
  form: {
    action,
    label,
    target: getRecordName(record),
    fields: [createField(idArgument, { type: 'fixed' }), ...fields],
    values: createEmptyValues(fields),
    fixedArguments: { [idArgument]: record.id },
  },
})
