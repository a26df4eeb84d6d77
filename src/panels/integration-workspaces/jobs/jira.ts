/*
 * Describes Jira for the jobs workspace: its tabs, the details of an issue, and the forms for
 * commenting on an issue and creating one.
 */
import type { ActionForm } from '../workspace/actionForm.ts'
import {
  createChangeAction,
  createEmptyValues,
  createField,
  getDateDetails,
  getStatusDetails,
  type JobService,
} from './jobService.ts'

const ISSUE_FIELDS = [
  createField('project_key'),
  createField('summary'),
  createField('description', { type: 'area', optional: true }),
  createField('issue_type'),
]

/**
 * The initial type has to follow the spread, which sets every field to an empty text.
 */
const NEW_ISSUE_FORM: ActionForm = {
  action: 'create',
  label: 'New issue',
  target: 'Jira',
  fields: ISSUE_FIELDS,
  values: { ...createEmptyValues(ISSUE_FIELDS), issue_type: 'Task' },
}

export const JIRA: JobService = {
  title: 'Jira',
  note: 'Projects, issues and team activity',
  views: [
    { id: 'issues', tabLabel: 'Issues', label: 'Recent issues', recordNoun: 'Issue' },
    { id: 'mine', tabLabel: 'My issues', label: 'My issues', recordNoun: 'Issue' },
  ],
  hasBoards: true,
  getDetails: (issue) => [
    ...getStatusDetails(issue),
    ...getDateDetails(issue),
    ['Reporter', issue['reporter']],
  ],
  // `createChangeAction` sends the issue's `id` as `ticket_key`.
  getChangeActions: (issue) => [
    createChangeAction(issue, {
      action: 'comment',
      label: 'Add comment',
      idArgument: 'ticket_key',
      fields: [createField('comment', { type: 'area' })],
    }),
  ],
  // Returns the same object each time, so callers must not modify it.
  getCreateForm: () => NEW_ISSUE_FORM,
}
