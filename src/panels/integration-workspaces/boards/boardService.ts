import type { ActionField, ActionForm } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import type { RecordAction } from '../workspace/workspaceConfig.ts'
import { getRecordName, type Descriptor, type WorkspaceRecord } from '../workspace/records.ts'

/**
 * Everything that is specific to Asana, Trello or Monday. Their tasks, cards and items are all
 * called items here.
 */
export interface BoardService {
  title: string
  note: string
  websiteUrl: string
  /** Type of the view at the top level, which opens first. */
  topLevelType: 'workspaces' | 'boards'
  /** What the service calls an item, such as "card". */
  itemNoun: string
  /** What the service calls the parts of a board, such as "List". */
  groupLabel: string
  /** Heading of an item's status. */
  statusHeading: string
  /** Heading of the people to whom an item is assigned. */
  peopleHeading: string
  /** The same people, in the details of an item. */
  assigneeLabel: string

  /** Returns the button that opens the content of a workspace, a project or a board. */
  getBrowseAction: (record: WorkspaceRecord, current: Descriptor) => RecordAction
  /** Returns the buttons that change an item. */
  getItemActions: (item: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
  getNewItemForm: (view: WorkspaceView) => Pick<ActionForm, 'fields' | 'fixedArguments'>
}

const FIELD_LABELS: Record<string, string> = {
  name: 'Name',
  notes: 'Description',
  description: 'Description',
  comment: 'Comment',
  list_id: 'List',
  group_id: 'Group',
  due: 'Due date',
  due_on: 'Due date',
  completed: 'Complete',
  column_id: 'Status column',
  status_label: 'Status',
}

export const getFieldLabel = (name: string) => FIELD_LABELS[name] ?? name

export const createField = (name: string, settings: Partial<ActionField> = {}): ActionField => ({
  name,
  label: getFieldLabel(name),
  ...settings,
})

/** Creates a menu for choosing a part of the board, such as a list. */
export const createBoardGroupField = (name: string, { snapshot }: WorkspaceView): ActionField =>
  createField(name, {
    options: () => (snapshot?.groups ?? []).map(({ id, name: label }) => ({ value: id, label })),
  })

export const createEmptyValues = (fields: readonly ActionField[]): Record<string, string> =>
  Object.fromEntries(fields.map(({ name }) => [name, '']))

type ItemForm = Pick<ActionForm, 'action' | 'label' | 'fields' | 'toArguments'> & {
  /** Initial values. By default, all fields are empty. */
  values?: Record<string, string>
}

/**
 * Creates a button that opens a form for changing an item. `itemArguments` identify the item in the
 * request.
 */
export const createItemAction = (
  item: WorkspaceRecord,
  itemArguments: Record<string, unknown>,
  form: ItemForm,
): RecordAction => ({
  label: form.label,
  form: {
    values: createEmptyValues(form.fields),
    ...form,
    target: getRecordName(item),
    fixedArguments: itemArguments,
  },
})
