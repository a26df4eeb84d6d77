/*
 * Checks the rules behind the entry editor and its neighbors in the plan panel: which components
 * an entry displays, how unsaved edits are applied to them, which log values are valid, how
 * supplies are grouped, and the wording of two messages. The functions are called directly,
 * without rendering the editor. Raw objects become items through `readPlanEntries`, so the tests
 * of items also depend on how stored data is parsed. With a null node, `getEntryComponents` has to
 * recognize notes and logs from the item alone.
 */
import { expect, test } from 'vitest'
import { checkFields } from '../../../kit/data/index.ts'
import { formatLinkedItemCount } from '../list/DeletePlanDialog.tsx'
import { readPlanEntries, type PlanItem } from '../entryRecords.ts'
import { findComponentWithUrlToFetch, getSentToShoppingMessage } from '../usePlanShoppingActions.ts'
import { applyComponentEdits, NO_EDITS } from './componentEdits.ts'
import { getEntryComponents } from './entryComponents.ts'
import { ENTRY_CHECKS, getNewEntryDraft } from './entryDraft.ts'
import { groupSuppliesByComponent } from './supplyGroups.ts'

/**
 * Tests pass only the fields they care about. `item` is spread last, so it can replace the default
 * id.
 */
const createItem = (item: object): PlanItem =>
  readPlanEntries({ items: [{ id: 7, ...item }] }).items[0]!

const getTitles = (item: object) =>
  getEntryComponents(createItem(item), null).map(({ title }) => title)

// A title alone creates no component, because only an overview, instructions or URL count as the
// entry's own texts.
test.each([
  ['none for an entry without text', { title: 'Soup' }, []],
  [
    'the entry’s own text is displayed as a component',
    { title: 'Soup', overview: 'Hot' },
    ['Soup'],
  ],
  ['none for the text of a note', { title: 'Keys', overview: 'Drawer', node_kind: 'note' }, []],
  [
    'none for the text of a log',
    { title: 'Hours', overview: 'All', attributes_json: { entry_type: 'log' } },
    [],
  ],
])('the components in the entry editor: %s', (_, item, components) => {
  expect(getTitles(item)).toEqual(components)
})

test('the components of a plan’s entry can also be read from a JSON string', () => {
  const attributes_json = JSON.stringify({ recipes: [{ id: 'r', title: 'Soup' }] })
  expect(getTitles({ title: 'Dinner', attributes_json })).toEqual(['Soup'])
})

// The leading space in ' Drawer' still counts as a repetition, because both texts are trimmed
// before they are compared. A URL, or a supply that refers to the component's id, is data that
// would disappear with it, so either one keeps it visible.
test('a component that only repeats the text of its note is hidden', () => {
  const createNote = (component: object, more = {}) => ({
    title: 'Keys',
    notes: 'Drawer',
    node_kind: 'note',
    attributes_json: { recipes: [{ id: 'r', title: 'Keys', overview: ' Drawer', ...component }] },
    ...more,
  })
  expect(getTitles(createNote({}))).toEqual([])
  expect(getTitles(createNote({ url: 'https://a.example' }))).toEqual(['Keys'])
  expect(getTitles(createNote({}, { supplies: [{ merge_group: 'r' }] }))).toEqual(['Keys'])
})

// `changes` and `order` refer to components by id. Tea is stored first but missing from `order`,
// so it moves to the end instead of shifting what the user has arranged.
test('a component that someone else adds to an entry appears below the components that the user is editing', () => {
  const recipes = ['Soup', 'Bread'].map((title) => ({ id: title, title }))
  const stored = getEntryComponents(createItem({ attributes_json: { recipes } }), null)
  const edits = { ...NO_EDITS, changes: { Soup: { title: 'Stew' } }, order: ['Bread', 'Soup'] }
  const more = getEntryComponents(
    createItem({ attributes_json: { recipes: [{ id: 'Tea', title: 'Tea' }, ...recipes] } }),
    null,
  )
  expect(applyComponentEdits(stored, edits).map(({ title }) => title)).toEqual(['Bread', 'Stew'])
  expect(applyComponentEdits(more, edits).map(({ title }) => title)).toEqual([
    'Bread',
    'Stew',
    'Tea',
  ])
})

test.each([
  ['measurement', '', true],
  ['measurement', '120/80', true],
  ['add', '3,5', true],
  ['add', '', false],
  ['subtract', '-1', false],
  ['add', 'abc', false],
] as const)(
  'a log entry of type %s with the value %j is valid: %s',
  (log_mode, log_value, isComplete) => {
    const blank = getNewEntryDraft({ item: null, parentId: '', type: 'log_entry' }, [], new Date())
    const wrong = (more: object) =>
      Object.keys(
        checkFields(ENTRY_CHECKS, { ...blank, title: 'Hours', log_mode, log_value, ...more }),
      )
    // The title is filled in and the blank draft has a valid time, so only `log_value` can fail
    // here.
    expect(wrong({})).toEqual(isComplete ? [] : ['log_value'])
    // Uses `toContain` because rows with an invalid value report `log_value` too.
    expect(wrong({ log_at: '' })).toContain('log_at')
    // Other types skip both log checks, so even 'abc' without a time passes.
    expect(wrong({ type: 'task', log_at: '' })).toEqual([])
  },
)

test('if a plan entry has no components, its overview text is displayed as one, which can be removed', () => {
  const item = createItem({ id: 4, overview: 'Bring two ropes.' })
  const [own, ...others] = getEntryComponents(item, null)
  expect([own?.overview, others]).toEqual(['Bring two ropes.', []])
  // The component's id is derived from the item's id, here 'r4', so a removal still matches when
  // the components are computed again.
  expect(applyComponentEdits([own!], { ...NO_EDITS, removed: [own!.id] })).toEqual([])
})

// Both 'gone' supplies share one group, the empty `merge_group` ends up in Shared, and r3 is left
// out because it has no supplies.
test('supplies of an entry are grouped by component; supplies of deleted components and shared supplies come last', () => {
  const { supplies } = createItem({
    supplies: ['', 'gone', 'r2', 'r1', 'gone'].map((merge_group, id) => ({ id, merge_group })),
  })
  const components = ['r1', 'r2', 'r3'].map((id) => ({ id, title: id === 'r2' ? '' : id }))
  expect(
    groupSuppliesByComponent(supplies, components, 'recipe').map((group) => [
      group.title,
      group.supplies.length,
    ]),
  ).toEqual([
    ['r1', 1],
    ['(untitled recipe)', 1],
    ['(orphaned: gone)', 2],
    ['Shared', 1],
  ])
})

test('fetching ingredients starts with the first URL that hasn’t been read yet', () => {
  const recipes = [{ id: 'a' }, { id: 'b', url: 'b.example' }, { id: 'c', url: 'c.example' }]
  const findNextId = (...ids: string[]) =>
    findComponentWithUrlToFetch(
      createItem({
        attributes_json: { recipes },
        component_enrichment_states: Object.fromEntries(
          ids.map((id) => [id, { state: 'succeeded' }]),
        ),
      }),
    )?.id
  // Component a has no URL and is skipped. Once b and c have both succeeded, the search starts
  // over at b.
  expect([findNextId(), findNextId('b'), findNextId('b', 'c')]).toEqual(['b', 'c', 'b'])
})

test('the message after sending an entry to Shopping contains the warnings of the service', () => {
  expect(
    getSentToShoppingMessage('Soup', { status: 'partial', warnings: ['No salt.', 'No oil.'] }),
  ).toBe('Shopping received part of “Soup”. No salt. No oil.')
  expect(getSentToShoppingMessage('Soup', { status: 'queued', warnings: [] })).toBe(
    'Queued “Soup” for Shopping.',
  )
})

// A cancelled reminder counts as past even if its time is still ahead. The times have no zone, but
// are far enough from `now` to give the same counts in any time zone.
test('the dialog for deleting a plan counts upcoming and past reminders', () => {
  const now = new Date('2026-05-02T12:00:00Z')
  const createReminder = (status: string, fire_at: string) => ({
    id: 1,
    action_label: '',
    status,
    fire_at,
  })
  const tomorrow = '2026-05-03T09:00:00'
  expect(
    formatLinkedItemCount(
      'reminders',
      [
        createReminder('active', tomorrow),
        createReminder('cancelled', tomorrow),
        createReminder('active', '2026-05-01T09:00:00'),
      ],
      now,
    ),
  ).toBe('3 reminders (1 upcoming, 2 past)')
  expect(formatLinkedItemCount('documents', [createReminder('active', '')], now)).toBe('1 document')
})
