/*
 * Describes JobNimbus for the jobs workspace: its tabs, the details of a record, and the forms for
 * changing or creating one. The open view decides which buttons and forms exist. Workflows and
 * their statuses come from the view's snapshot, and where they are unknown, the menus turn into
 * text fields, so that the forms remain usable.
 */
import type { ActionForm } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import type { RecordAction } from '../workspace/workspaceConfig.ts'
import { formatValue, type WorkspaceRecord } from '../workspace/records.ts'
import {
  createChangeAction,
  createEmptyValues,
  createField,
  getDateDetails,
  getStatusDetails,
  type JobService,
} from './jobService.ts'

export const JOBNIMBUS: JobService = {
  title: 'JobNimbus',
  note: 'Jobs, tasks and customer activity',
  views: [
    { id: 'jobs', tabLabel: 'Jobs', label: 'Jobs', recordNoun: 'Job' },
    { id: 'tasks', tabLabel: 'Tasks', label: 'Tasks', recordNoun: 'Task' },
    { id: 'contacts', tabLabel: 'Contacts', label: 'Contacts', recordNoun: 'Contact' },
  ],
  hasBoards: false,
  groupFilter: {
    label: 'View',
    allLabel: 'All workflows',
    getValue: ({ workflow }) => formatValue(workflow),
  },
  // The order here is the order of the result. Without a name for the sales rep, the ID stands in,
  // such as "ID: 12". If both are missing, the value is empty.
  getDetails: (record) => [
    ...getStatusDetails(record),
    [
      'Sales rep',
      record['sales_rep'] ||
        (record['sales_rep_id'] && `ID: ${formatValue(record['sales_rep_id'])}`),
    ],
    ...getDateDetails(record),
    ['Email', record.email],
    ['Phone', record.phone],
  ],
  // Tasks can only be completed. Jobs and contacts share two actions, which link the new note or
  // task to the record through `related_id`, and only jobs also have a status to change.
  getChangeActions(record, view) {
    if (view.id === 'tasks') return [createCompleteTaskAction(record)]
    const sharedActions = [createAddNoteAction(record), createAddTaskAction(record)]
    return view.id === 'jobs'
      ? [createChangeStatusAction(record, view), ...sharedActions]
      : sharedActions
  },
  getCreateForm: (view) => (view.id === 'jobs' ? getNewJobForm(view) : null),
}

const createCompleteTaskAction = (task: WorkspaceRecord): RecordAction =>
  createChangeAction(task, {
    action: 'complete',
    label: 'Complete task',
    idArgument: 'task_id',
    fields: [],
  })

const createAddNoteAction = (record: WorkspaceRecord): RecordAction =>
  createChangeAction(record, {
    action: 'note',
    label: 'Add note',
    idArgument: 'related_id',
    fields: [createField('text', { type: 'area' })],
  })

const createAddTaskAction = (record: WorkspaceRecord): RecordAction =>
  createChangeAction(record, {
    action: 'task',
    label: 'Add task',
    idArgument: 'related_id',
    fields: [
      createField('title'),
      createField('description', { type: 'area', optional: true }),
      createField('due_date', { type: 'date' }),
      createField('record_type_name'),
    ],
  })

/** Only offers the statuses of the job's own workflow. If that's unknown, the user enters one. */
function createChangeStatusAction(job: WorkspaceRecord, { snapshot }: WorkspaceView): RecordAction {
  const workflow = snapshot?.workflows.find(({ name }) => name === job['workflow'])
  // Stays undefined if no workflow has the job's name for it. `createField` then adds no options,
  // which makes the field a text field.
  const statusMenu = workflow && {
    emptyLabel: 'Choose new status',
    options: () => toNameOptions(workflow.statuses),
  }
  return createChangeAction(job, {
    action: 'status',
    label: 'Change status',
    idArgument: 'job_id',
    fields: [createField('new_status', statusMenu)],
  })
}

/** The user selects a workflow and one of its statuses. If none are known, they enter both. */
function getNewJobForm({ snapshot }: WorkspaceView): ActionForm {
  const workflows = snapshot?.workflows ?? []
  // The statuses belong to one workflow, so choosing another has to clear the status, or a status
  // of the previous workflow could be sent.
  const workflowMenu = {
    emptyLabel: 'Choose workflow / type',
    fieldToClear: 'status_name',
    options: () => toNameOptions(workflows),
  }
  const statusMenu = {
    emptyLabel: 'Choose status',
    // Reads the workflow from the form's current values, so the menu follows the user's choice.
    // Before a workflow is chosen, none matches and the menu is empty.
    options: ({ record_type_name: workflowName }: Record<string, string>) =>
      toNameOptions(workflows.find(({ name }) => name === workflowName)?.statuses),
  }
  // Both fields switch together, because a status menu would stay empty without known workflows.
  const hasWorkflows = workflows.length > 0
  const fields = [
    createField('name'),
    createField('description', { type: 'area', optional: true }),
    createField('record_type_name', hasWorkflows ? workflowMenu : {}),
    createField('status_name', hasWorkflows ? statusMenu : {}),
  ]
  return {
    action: 'create',
    label: 'New job',
    target: 'JobNimbus',
    fields,
    values: createEmptyValues(fields),
  }
}

/**
 * The default covers an unknown workflow, whose statuses are undefined. Names serve as values too,
 * so "Sold" gives `{ value: 'Sold', label: 'Sold' }`.
 */
const toNameOptions = (items: { name: string }[] = []) =>
  items.map(({ name }) => ({ value: name, label: name }))
