/*
 * Describes Asana to the shared board code: its wording, how to browse from workspaces to projects
 * to tasks, and the forms for changing or adding a task. Form values are combined with fixed IDs
 * that identify the target.
 */
import { createField, createItemAction, type BoardService } from './boardService.ts'

export const ASANA: BoardService = {
  title: 'Asana',
  note: 'Projects, tasks and recent activity',
  websiteUrl: 'https://app.asana.com/',
  topLevelType: 'workspaces',
  itemNoun: 'task',
  groupLabel: 'Section / status',
  statusHeading: 'Status',
  peopleHeading: 'Assignee',
  assigneeLabel: 'Assigned to',

  // In a list of projects, `id` is a project and the workspace comes from the current view.
  // Otherwise `id` is itself the workspace.
  getBrowseAction: ({ id }, { view: viewType, workspace_id }) =>
    viewType === 'projects'
      ? { label: 'Browse tasks', browse: { view: 'tasks', workspace_id, project_id: id } }
      : { label: 'Browse projects', browse: { view: 'projects', workspace_id: id } },

  getItemActions(task) {
    const taskArguments = { task_gid: task.id }
    return [
      createItemAction(task, taskArguments, {
        action: 'comment',
        label: 'Add comment',
        fields: [createField('comment', { type: 'area' })],
      }),
      createItemAction(task, taskArguments, {
        action: 'complete',
        label: task.completed ? 'Reopen task' : 'Complete task',
        fields: [
          createField('completed', {
            options: () => [
              { value: 'yes', label: 'Yes' },
              { value: 'no', label: 'No' },
            ],
          }),
        ],
        values: { completed: task.completed ? 'no' : 'yes' },
        // The menu can only hold strings, so "yes" becomes `true` and "no" becomes `false`. An
        // open task starts with "yes", a completed one with "no".
        toArguments: (values) => ({ ...values, completed: values['completed'] === 'yes' }),
      }),
      createItemAction(task, taskArguments, {
        action: 'due',
        label: 'Set due date',
        fields: [createField('due_on', { type: 'date' })],
      }),
    ]
  },

  getNewItemForm: ({ descriptor: { workspace_id = '', project_id = '' } }) => ({
    fields: [createField('name'), createField('notes', { type: 'area', optional: true })],
    fixedArguments: { workspace_gid: workspace_id, project_gid: project_id },
  }),
}
