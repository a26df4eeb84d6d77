/*
 * Tests how changes to a plan become requests, and how these are sent. The first part passes
 * stored sample data through the request builders, and checks the resulting operations for plans
 * with a tree and the plain requests for plans with a flat list. The second part runs the change
 * sender against a simulated service that counts versions, and checks the order of requests, the
 * handling of conflicts, and when a request id is reused.
 */
import { expect, test } from 'vitest'
import { RequestError, type CallOptions, type Client } from '../../../lib/http.ts'
import { DEFAULT_PLAN_ENTRY_TYPES, GENERIC_ENTRY } from '../kinds.ts'
import { readPlanEntries, type PlanItem } from '../entryRecords.ts'
import { readPlan } from '../records.ts'
import { treeRequestBuilders } from './treeRequests.ts'
import type { EntryInput, RequestBuilder } from './requestBuilders.ts'
import { legacyRequestBuilders } from './legacyRequests.ts'
import { createPlanChangeSender, type PlanChange } from './planChangeQueue.ts'
import {
  getMoveRequestBuilder,
  getLevelOrderRequestBuilder,
  getSectionRequestBuilder,
} from './nodeRequests.ts'

/**
 * The soup exists twice, as item 7 and as the node “soup”, which refers to the item by
 * projected_item_id. The position “first” doesn't have the form that the builders write, such as
 * “a000001”, so the tests also cover renumbering such entries.
 */
const STORED = {
  items: [
    {
      id: 7,
      title: 'Soup',
      attributes_json: {
        recipes: [{ id: 'c1', title: 'Lentils', url: 'https://a.example', enrichment: {} }],
        role: 'meal',
      },
      component_enrichment_states: { c1: { state: 'succeeded' } },
    },
  ],
  product_view: {
    tree: [
      {
        id: 'food',
        kind: 'section',
        position: 'first',
        children: [
          {
            id: 'soup',
            parent_id: 'food',
            projected_item_id: 7,
            status: 'Done',
            body: 'With bread',
            fields: { colour: 'red' },
            components: [{ id: 'c1', title: 'Lentils', url: 'https://a.example' }],
          },
        ],
      },
      { id: 'loose', position: 'a000004' },
    ],
  },
}
/**
 * The tests share this object, so a builder that modified it would affect the tests after it.
 */
const NOW = readPlanEntries(STORED)
const [SOUP] = NOW.items as [PlanItem]

const findType = (name: string) =>
  DEFAULT_PLAN_ENTRY_TYPES.find(({ type }) => type === name) ?? GENERIC_ENTRY

/**
 * By default, the parent is the section that already contains the soup, so saving it is an edit
 * without a move. Each test overrides only what it's about.
 */
const createSoup = (changes: Partial<EntryInput> = {}): EntryInput => ({
  item: SOUP,
  entryType: GENERIC_ENTRY,
  parentId: 'food',
  title: 'Soup',
  weekday: '',
  item_date: '',
  item_time: '',
  notes: '',
  components: SOUP.components,
  log: null,
  ...changes,
})

/**
 * The id “new” is what a builder gets for a node that it adds. Requests without operations, as for
 * flat lists, give an empty array.
 */
const getOperations = (write: RequestBuilder) => {
  const changeSet = write(NOW, 'new')
  return 'operations' in changeSet ? changeSet.operations : []
}

test('saving an entry updates its node in the tree instead of adding a new one', () => {
  // The node is found through the item, as the input contains no node id.
  const [update, ...more] = getOperations(treeRequestBuilders.save(createSoup()))
  expect(update).toMatchObject({ type: 'update_node', node_id: 'soup' })
  expect(more).toEqual([])
})

test('changing the parent of a plan entry moves it to the end of the new level, and renumbers the other entries there first', () => {
  // A null parent is the top level, where “food” and “loose” already are. They get the positions 1
  // and 2, and the soup follows with 3. The update of the content comes first and has no position.
  const steps = getOperations(treeRequestBuilders.save(createSoup({ parentId: null })))
  expect(steps.map(({ type, node_id, position }) => [type, node_id, position])).toEqual([
    ['update_node', 'soup', undefined],
    ['move_node', 'food', 'a000001'],
    ['move_node', 'loose', 'a000002'],
    ['move_node', 'soup', 'a000003'],
  ])
})

/**
 * Looks only at the first operation, which is the update of the node. If there is none, the result
 * is undefined and the comparison fails.
 */
const getChanges = (entry: EntryInput) =>
  getOperations(treeRequestBuilders.save(entry))[0]?.['changes'] as Record<string, unknown>

test.each([
  [
    'a completed status is kept, even if it’s spelled “Done”',
    { entryType: findType('task') },
    { status: 'Done' },
  ],
  ['an entry without a checkbox has no status', {}, { status: null }],
  ['unknown fields are kept', { notes: 'Hot' }, { fields: { colour: 'red', notes: 'Hot' } }],
  [
    'the text of a note is saved as its body',
    { entryType: findType('note'), notes: 'Hot' },
    { body: 'Hot', role: 'note' },
  ],
  [
    'emptying notes that are a copy of the body empties the body, too',
    { item: { ...SOUP, notes: 'With bread' }, notes: '' },
    { body: null, fields: { notes: null } },
  ],
])('saving an entry of a plan: %s', (_, input, changes) => {
  // Compares only the listed properties, so each case can ignore the other changes that are sent
  // along.
  expect(getChanges(createSoup(input))).toMatchObject(changes)
})

// The stored component has the state “succeeded”. It keeps this with its stored URL, goes back to
// “ready” with another URL, and needs no enrichment without one.
test.each([
  ['https://a.example', 'succeeded'],
  ['https://b.example', 'ready'],
  ['', 'not_applicable'],
])('a component with the URL %j gets the enrichment state %s', (url, state) => {
  const components = SOUP.components.map((component) => ({ ...component, url }))
  expect(getChanges(createSoup({ components }))['components']).toMatchObject([
    { enrichment: { state } },
  ])
})

test('adding, moving and reordering sections of a plan sends their new positions', () => {
  // An empty id means that the section is added. The soup is the only entry in “food”, so it gets
  // position 1 and the section position 2. The empty body is expected as null.
  const section = { id: '', title: 'Roof', body: '', entryType: 'task', parentId: 'food' }
  expect(getOperations(getSectionRequestBuilder(section))).toMatchObject([
    { type: 'move_node', node_id: 'soup', position: 'a000001' },
    {
      type: 'add_node',
      node: { id: 'new', parent_id: 'food', position: 'a000002', role: 'task_group', body: null },
    },
  ])
  // “food” is already on the top level, so this is a single update without any moves.
  expect(
    getOperations(getSectionRequestBuilder({ ...section, id: 'food', parentId: null })),
  ).toHaveLength(1)
  // The soup has no children, so the moved entry gets the first position there and nothing needs
  // renumbering.
  expect(getOperations(getMoveRequestBuilder('loose', 'soup'))).toMatchObject([
    { position: 'a000001' },
  ])
  // The positions follow the order of the given ids, not the order in the stored tree, where
  // “food” comes first.
  expect(
    getOperations(getLevelOrderRequestBuilder(['loose', 'food'], null)).map(
      ({ position }) => position,
    ),
  ).toEqual(['a000001', 'a000002'])
})

test('changing an entry of a plan that is stored as a flat list sends a request for this entry only', () => {
  const createRequest = (write: RequestBuilder) => write(NOW, 'new')
  // Without an item, saving adds a new one, so the path has no id.
  expect(createRequest(legacyRequestBuilders.save(createSoup({ item: null })))).toMatchObject({
    path: '/items',
  })
  // The slash in the id has to be encoded, so that the id remains a single segment of the path.
  expect(createRequest(legacyRequestBuilders.removeComponent(SOUP, '../x'))).toEqual({
    method: 'DELETE',
    path: '/items/7/recipes/..%2Fx',
  })
  const supply = { name: 'Salt', quantity: 1, unit: '', component_id: '' }
  // The empty unit is expected as null, and so is merge_group for a supply that belongs to no
  // component.
  expect(createRequest(legacyRequestBuilders.addSupply(SOUP, supply))).toMatchObject({
    json: { name: 'Salt', quantity: 1, unit: null, merge_group: null },
  })
})

/**
 * Creates a plan and simulates its service, which rejects writes that are based on an older
 * version.
 */
function createTestPlan() {
  // Records each attempt before the version is checked, so rejected requests are included.
  const sent: Record<string, unknown>[] = []
  // The version that the service has stored. The variable read below is the version that the
  // client has last loaded, and only a reload brings it up to date.
  let version = 4
  let read = 4
  let isCutOff = false
  const request = (async (_path: string, { json }: CallOptions) => {
    const body = json as { client_request_id: string; change_set: { plan_ref: object } }
    sent.push({ ...body.change_set.plan_ref, request: body.client_request_id })
    if ((body.change_set.plan_ref as { version: number }).version !== version)
      throw new RequestError('This plan changed elsewhere.', 'http', 409)
    // The version goes up before the connection fails, so a lost response means that the change
    // was saved but the client doesn't know it.
    version += 1
    if (isCutOff) throw new RequestError('Gone', 'network')
    return { row_version: version }
  }) as Client
  const send = createPlanChangeSender(
    {
      waitForPlan: async () =>
        readPlan({ id: 1, structure_mode: 'canonical_v2', row_version: read })!,
      // The entries stay the same even after a move, because these tests only look at versions and
      // request ids.
      waitForEntries: async () => NOW,
      async reload() {
        read = version
        return true
      },
    },
    request,
  )
  return {
    sent,
    // Moves to the top level. The retryKey is the same for each move of the same node, which is
    // how the tests repeat a change.
    moveNode: (id: string, options: Partial<PlanChange> = {}) =>
      send({
        retryKey: ['move node', id],
        buildRequest: getMoveRequestBuilder(id, null),
        errorMessage: 'Failed',
        ...options,
      }),
    changeElsewhere: () => void (version += 1),
    cutOff: (now: boolean) => void (isCutOff = now),
  }
}

test('two quick changes to a plan are sent one after the other, each based on the latest version', async () => {
  const { moveNode, sent } = createTestPlan()
  await Promise.all([moveNode('soup'), moveNode('loose')])
  // The plan starts at version 4, and the first change raises it to 5. If both were sent at once,
  // the second would also be based on 4 and be rejected.
  expect(sent.map(({ version }) => version)).toEqual([4, 5])
})

test('after a conflict with someone else’s change the plan is reloaded, and the next attempt works', async () => {
  const { moveNode, sent, changeElsewhere } = createTestPlan()
  // The service is now at version 5 while the client still has 4, so the first attempt is
  // rejected. The reload lets the second one send 5. It needs a new request id, since the service
  // never carried out the first.
  changeElsewhere()
  await expect(moveNode('soup', { conflictMessage: 'Try again.' })).rejects.toThrow('Try again.')
  await moveNode('soup')
  expect(sent.map(({ version }) => version)).toEqual([4, 5])
  expect(new Set(sent.map(({ request }) => request)).size).toBe(2)
})

test('retrying a change to a plan after a lost response reuses the request id', async () => {
  const { moveNode, sent, cutOff } = createTestPlan()
  cutOff(true)
  await expect(moveNode('soup')).rejects.toThrow('Gone')
  cutOff(false)
  // Only the request id matters here, so it's ignored whether this attempt succeeds.
  await moveNode('soup').catch(() => {})
  expect(new Set(sent.map(({ request }) => request)).size).toBe(1)
})

test.each([
  ['setting an earlier value of a plan again is a new change', false, 3],
  ['adding the same thing to a plan again is a retry', true, 2],
])(
  'after a lost response and another change, %s',
  async (_, isAddition, expectedRequestIdCount) => {
    const { moveNode, sent, cutOff } = createTestPlan()
    cutOff(true)
    await expect(moveNode('soup', { isAddition })).rejects.toThrow('Gone')
    cutOff(false)
    // This is based on the version before the lost response, so it's rejected and reloads the plan.
    await moveNode('loose', { isAddition }).catch(() => {})
    // The first request saved version 5 without a response, the second was rejected with version 4
    // and caused a reload, and this one succeeds with 5. That makes three requests. An addition
    // reuses the id of the first one, which leaves two different ids; otherwise there are three.
    await moveNode('soup', { isAddition })
    expect(sent).toHaveLength(3)
    expect(new Set(sent.map(({ request }) => request)).size).toBe(expectedRequestIdCount)
  },
)
