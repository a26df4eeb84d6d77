/*
 * Describes Trello to the boards workspace: its wording, how a board leads to its cards, and the
 * forms that comment on, schedule, move or create a card. The board's ID travels in the view's
 * descriptor.
 */
import {
  createBoardGroupField,
  createField,
  createItemAction,
  type BoardService,
} from './boardService.ts'

export const TRELLO: BoardService = {
  title: 'Trello',
  note: 'Boards, cards, and recent activity',
  websiteUrl: 'https://trello.com/',
  topLevelType: 'boards',
  itemNoun: 'card',
  groupLabel: 'List',
  statusHeading: 'List / status',
  peopleHeading: 'Members',
  assigneeLabel: 'Members',

  getBrowseAction: ({ id }) => ({
    label: 'Browse cards',
    browse: { view: 'cards', board_id: id },
  }),

  // The three actions share the same card and board IDs, and each adds a single field.
  getItemActions(card, view) {
    const { board_id = '' } = view.descriptor
    const cardArguments = { card_id: card.id, board_id }
    return [
      createItemAction(card, cardArguments, {
        action: 'comment',
        label: 'Add comment',
        fields: [createField('comment', { type: 'area' })],
      }),
      createItemAction(card, cardArguments, {
        action: 'due',
        label: 'Set due date',
        fields: [createField('due', { type: 'date' })],
      }),
      createItemAction(card, cardArguments, {
        action: 'move',
        label: 'Move to list',
        fields: [createBoardGroupField('list_id', view)],
      }),
    ]
  },

  // Only the description is marked as optional. The board is fixed to the open one, so the user
  // chooses just the list.
  getNewItemForm: (view) => ({
    fields: [
      createField('name'),
      createField('description', { type: 'area', optional: true }),
      createBoardGroupField('list_id', view),
    ],
    fixedArguments: { board_id: view.descriptor['board_id'] ?? '' },
  }),
}
