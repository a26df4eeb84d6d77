/*
 * Describes Monday to the boards workspace: its wording, the step from a board to its items, and
 * the actions and form for items. The open view drives all of this, since its descriptor holds the
 * board's ID and its snapshot the columns. Changing a status takes two dependent choices, first a
 * column and then one of that column's labels, which are finally nested into the argument the
 * service expects.
 */
import type { ActionField } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import type { RecordAction } from '../workspace/workspaceConfig.ts'
import type { WorkspaceRecord } from '../workspace/records.ts'
import {
  createBoardGroupField,
  createField,
  createItemAction,
  type BoardService,
} from './boardService.ts'

export const MONDAY: BoardService = {
  title: 'Monday',
  note: 'Boards, items, and recent activity',
  websiteUrl: 'https://monday.com/',
  topLevelType: 'boards',
  itemNoun: 'item',
  groupLabel: 'Group',
  statusHeading: 'Status',
  peopleHeading: 'People',
  assigneeLabel: 'People',

  // The record is a board here. Its ID goes into the new view's descriptor, from which the item
  // actions and the form for new items read it again.
  getBrowseAction: ({ id }) => ({
    label: 'Browse items',
    browse: { view: 'items', board_id: id },
  }),

  getItemActions(item, view) {
    const { board_id = '' } = view.descriptor
    const itemArguments = { item_id: item.id, board_id }
    const addUpdate = createItemAction(item, itemArguments, {
      action: 'comment',
      label: 'Add update',
      fields: [createField('comment', { type: 'area' })],
    })
    // Without a status column that has labels, the form would have nothing to choose from, so the
    // action is left out.
    return getStatusColumns(view).length > 0
      ? [addUpdate, createStatusAction(item, itemArguments, view)]
      : [addUpdate]
  },

  // The board isn't a field, because a new item belongs to the board that is open.
  getNewItemForm: (view) => ({
    fields: [createField('name'), createBoardGroupField('group_id', view)],
    fixedArguments: { board_id: view.descriptor['board_id'] ?? '' },
  }),
}

/** Returns the columns of the board that contain a status. */
const getStatusColumns = ({ snapshot }: WorkspaceView) =>
  (snapshot?.columns ?? []).filter(
    ({ type, labels }) => type === 'status' && Object.keys(labels).length > 0,
  )

const createStatusAction = (
  item: WorkspaceRecord,
  itemArguments: Record<string, unknown>,
  view: WorkspaceView,
): RecordAction =>
  createItemAction(item, itemArguments, {
    action: 'status',
    label: 'Change status',
    fields: getStatusFields(view),
    // The service expects `{ column_values: { status: { label: 'Done' } } }`. The inner key is the
    // ID of the status column.
    toArguments: ({ column_id = '', status_label }) => ({
      column_values: { [column_id]: { label: status_label } },
    }),
  })

/** A board can have several columns with a status, and each has its own options. */
const getStatusFields = (view: WorkspaceView): ActionField[] => [
  createField('column_id', {
    fieldToClear: 'status_label',
    // The value is the ID, which later becomes the key in `column_values`. The name is only
    // displayed.
    options: () => getStatusColumns(view).map(({ id, name }) => ({ value: id, label: name })),
  }),
  createField('status_label', {
    // Before a column is selected, none is found and the list is empty. Blank labels are dropped,
    // so `{ 0: 'Done', 1: '' }` offers only 'Done'.
    options({ column_id: selectedColumnId }) {
      const column = getStatusColumns(view).find(({ id }) => id === selectedColumnId)
      return Object.values(column?.labels ?? {})
        .filter(Boolean)
        .map((label) => ({ value: label, label }))
    },
  }),
]
