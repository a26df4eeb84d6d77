/*
 * Stores plans and their entries, and answers the endpoints that list, create, edit and delete
 * them. Plans sit in a table, while the entries of each plan sit in a separate map as one flat
 * list, in which parent_id forms the tree. Edits go through savePlanChange, which compares
 * versions, runs the change and then raises row_version, so that a client with an outdated copy
 * notices. The function registers its endpoints and the samples when it runs, and returns the
 * table together with helpers through which other features add entries, log values or report
 * records that belong to a plan.
 */
import { randomUUID } from 'node:crypto'
import { normalizeNumberText } from '../../../src/lib/numbers.ts'
import { DEFAULT_PLAN_ENTRY_TYPES } from '../../../src/panels/plans/kinds.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { markdownToText } from '../../company/plainText.ts'
import { matchesFilter } from '../../world/search.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import calendar from '../calendar/calendar.ts'
import dashboard from '../home/dashboard.ts'
import reminders from '../reminders/reminders.ts'
import supplies from '../shopping/supplies.ts'
import { applyPlanOperation, type Operation } from './changes.ts'
import { PLANS, type SampleEntry } from './sample.ts'
import {
  createBlankPlanEntry,
  getChildEntries,
  toFlatPlanItem,
  toPlanTreeNode,
  getPlanText,
  type StoredEntry,
} from './storedEntries.ts'

export interface Plan {
  id: number
  name: string
  plan_type: string
  status: 'draft' | 'active' | 'paused' | 'completed' | 'archived'
  /**
   * How the entries of the plan are stored: as a tree ("canonical_v1" and "canonical_v2"), as the
   * flat list of older plans ("legacy"), or as plain text ("source_only").
   */
  structure_mode: 'canonical_v2' | 'canonical_v1' | 'legacy' | 'source_only'
  /** Set if the stored plan can no longer be read. */
  product_state: 'unsupported_schema' | null
  /**
   * Starts at 1 and goes up by one with each change that runs through savePlanChange. Clients of a
   * "canonical_v2" plan send back the number they last saw.
   */
  row_version: number
  /**
   * Renewed together with row_version. The dashboard sorts these values as text, so they need to
   * share one format.
   */
  updated_at: string
  tags: string | null
  start_date: string | null
  end_date: string | null
  instructions: string | null
  folder_id: number | null
  /**
   * The text that createPlan turns into entries once. Later edits of the entries don't write back
   * to it, and editing this text doesn't parse it again, so the two can differ.
   */
  full_text: string
}

/**
 * A value to log, as addMeasuredValue takes it. It is text, so that input that can't be read as a
 * number is still kept as it was typed.
 */
interface MeasuredValue {
  value: string
  unit?: string | undefined
  note?: string | undefined
  recorded_at?: string | undefined
}

/** Endpoints for plans, which describe work step by step. */
export default function plans(world: World) {
  const { events } = world.use(calendar)
  const shopping = world.use(supplies)
  const table = world.table<Plan>({
    item: 'plan',
    blank: createDefaultPlanFields,
    check: { name: (name) => !name?.trim() && 'Give the plan a name.' },
  })
  // Holds the entries by plan ID, with all levels of the tree in one list. The code here replaces
  // a list instead of altering it, so a list that was read earlier keeps its old state.
  const entries = world.map<number, readonly StoredEntry[]>()
  // Accepts IDs from URLs, which are text. The result is an empty list if nothing is stored, so it
  // can't tell an unknown plan from one without entries.
  const getPlanEntries = (planId: unknown) => entries.get(Number(planId)) ?? []

  /**
   * Saves a change to a plan as a new version. A change that is based on an older version is
   * rejected.
   */
  function savePlanChange(
    id: unknown,
    expectedVersion: unknown,
    change: () => void,
  ): { row_version: number } {
    const plan = table.get(id)
    // Plans in other modes skip this check, although their version goes up as well. The comparison
    // is strict: a missing version, or "3" as text instead of 3, is rejected too.
    if (plan.structure_mode === 'canonical_v2' && expectedVersion !== plan.row_version)
      throw refuse(409, 'This plan changed elsewhere.')
    // Runs before the version goes up, so an error in the callback leaves row_version as it was.
    // Nothing that the callback has already written is rolled back, so it should do what can fail
    // first and write last.
    change()
    return { row_version: incrementPlanVersion(plan.id).row_version }
  }
  const incrementPlanVersion = (id: number) =>
    table.change(id, {
      row_version: table.get(id).row_version + 1,
      updated_at: new Date().toISOString(),
    })

  // Adds nested samples depth first and gives each child the UUID of its parent. It doesn't raise
  // the plan's version, so code that edits an existing plan wraps the call in savePlanChange,
  // while code that has just created the plan calls it directly.
  const addPlanEntries = (
    planId: number,
    samples: readonly SampleEntry[],
    parent: string | null = null,
  ) =>
    samples.forEach(({ inside = [], needs = [], ...sample }, index) => {
      const uuid = randomUUID()
      // The order of the spreads matters: the sample overrides the blank defaults, and the fields
      // below override both. The position counts from 1 within a call, so the third sample gets
      // "a000003". The zeros keep the order as text the same as the order as numbers.
      const entry = {
        ...createBlankPlanEntry(),
        ...sample,
        id: world.nextId(),
        uuid,
        parent_id: parent,
        position: `a${String(index + 1).padStart(6, '0')}`,
        supplies: needs.map(([name, quantity, unit, component_id = null]) => ({
          id: world.nextId(),
          uuid: randomUUID(),
          name,
          quantity,
          unit,
          notes: null,
          component_id,
        })),
      } as StoredEntry
      // The entry is stored before its children, so the flat list shows a parent above them. The
      // list is read anew each time because the recursive calls replace it.
      entries.set(planId, [...getPlanEntries(planId), entry])
      addPlanEntries(planId, inside, uuid)
    })

  /**
   * Adds a value to a log in a plan, and returns the UUID of the new entry. Like the log's previous
   * entry, the value is either a measurement or an amount to add or subtract.
   */
  function addMeasuredValue(
    id: number,
    logId: string,
    { value, unit, note = '', recorded_at = new Date().toISOString() }: MeasuredValue,
  ): string {
    // Takes the last child in stored order, not the one with the latest recorded_at. The first
    // value in an empty log counts as a measurement. The sample log of training hours has children
    // with the mode "add", so a new value there is another amount to add.
    const before = getPlanEntries(id).findLast(({ parent_id }) => parent_id === logId)
    const { mode = 'measurement' } = (before?.fields['log'] ?? {}) as { mode?: string }
    // Without a note, the value itself becomes the title. A long note is cut to 120 characters in
    // the title, but stays complete in the body.
    const entry = {
      title: (note || value).slice(0, 120),
      role: 'log_entry',
      body: note,
      // Also accept a decimal comma: "2,5" becomes "2.5".
      fields: {
        log: { mode, value: normalizeNumberText(value) ?? value, unit, recorded_at },
      },
    }
    // Passes the version that is stored right now, so the version check doesn't stop a value from
    // being logged.
    savePlanChange(id, table.get(id).row_version, () => addPlanEntries(id, [entry], logId))
    // New entries go to the end of the list, so the last one is the entry that was just added.
    return getPlanEntries(id).at(-1)?.uuid ?? ''
  }

  /** Creates a plan with an entry for each line of its text. */
  function createPlan(input: Partial<Plan>): Plan {
    const plan = table.add(input)
    // A text without any words in its lines is no problem here: blank lines are dropped, and the
    // plan simply starts without entries.
    addPlanEntries(plan.id, parsePlanEntries(plan.full_text))
    return plan
  }

  // The samples run from new to old, so each is dated three days before the previous one: 2 days
  // ago, then 5, then 8. A sample with its own updated_at would keep it, because the sample is
  // spread last.
  PLANS.forEach(({ entries: samples = [], ...sample }, index) => {
    const updated_at = dateTimeFromNow(-2 - 3 * index, '16:00')
    addPlanEntries(table.add({ updated_at, ...sample }).id, samples)
  })

  // Brings records of other features into one common shape. Events and reminders point to the plan
  // by ID, but shopping items only by its name, so two plans with the same name share them.
  // Documents stay empty here, and the resources feature supplies them through its own finder.
  const getRecordsLinkedToPlan = ({ id, name }: Plan) => ({
    calendar: events
      .all()
      .filter(({ link_kind, link_id }) => link_kind === 'plan' && Number(link_id) === id)
      .map((event) => ({
        id: event.id,
        action_label: event.summary,
        fire_at: event.start,
        status: 'active',
      })),
    reminders: world
      .use(reminders)
      .table.all()
      .filter(({ plan_id }) => plan_id === id)
      .map((reminder) => ({
        id: reminder.id,
        action_label: reminder.message,
        fire_at: reminder.remind_at,
        status: reminder.delivered_at ? 'completed' : 'active',
      })),
    supplies: shopping
      .all()
      .filter(({ plan_name }) => plan_name === name)
      .map(({ id: item, title, status }) => ({
        id: item,
        action_label: title,
        fire_at: null,
        status: status === 'received' ? 'completed' : 'active',
      })),
    documents: [] as object[],
  })

  /**
   * Functions that find the records that belong to a plan, such as calendar events. Other features
   * can add their own functions.
   */
  const linkedRecordFinders = [getRecordsLinkedToPlan]
  // Merges the results group by group, so a finder has to return all four groups, even if some are
  // empty lists.
  const getAllLinkedRecords = (plan: Plan) => {
    const groups = linkedRecordFinders.map((find) => find(plan))
    return {
      calendar: groups.flatMap((group) => group.calendar),
      reminders: groups.flatMap((group) => group.reminders),
      supplies: groups.flatMap((group) => group.supplies),
      documents: groups.flatMap((group) => group.documents),
    }
  }

  // Sections don't count towards item_count: a section with three tasks gives 3. The count is null
  // for plans that are plain text or can't be read. has_records ignores the filter, so the client
  // can tell "nothing matches" from "there are no plans".
  world.on('GET /api/plans', ({ query }) => ({
    plans: table
      .all()
      .filter(({ status }) => matchesFilter(query, 'status_filter', status))
      .map((plan) => ({
        ...plan,
        item_count:
          plan.structure_mode === 'source_only' || plan.product_state
            ? null
            : getPlanEntries(plan.id).filter(({ kind }) => kind !== 'section').length,
        linked_counts: Object.fromEntries(
          Object.entries(getAllLinkedRecords(plan)).map(([group, found]) => [group, found.length]),
        ),
      })),
    has_records: table.all().length > 0,
  }))
  world.on('POST /api/plans', ({ json }) => {
    // The request ID is taken out so that it isn't stored as a field of the plan.
    const { client_request_id: _, ...input } = json<Plan & { client_request_id: string }>()
    if (!input.full_text?.trim()) throw refuse(422, 'Write down what the plan is.')
    return { success: true, plan_id: createPlan(input).id }
  })
  world.on('GET /api/plans/:id', ({ params }) => ({
    plan: {
      ...table.get(params.id),
      rendered_text: markdownToText(getPlanText(getPlanEntries(params.id))),
    },
  }))
  world.on('PATCH /api/plans/:id', ({ params, json }) => {
    const {
      row_version,
      client_request_id: _,
      ...input
    } = json<Plan & { client_request_id: string }>()
    // Read before the change, because the old name is needed to find the shopping items and the
    // old dates to see whether the plan has moved. This needs table.change to leave the earlier
    // object untouched.
    const before = table.get(params.id)
    const saved = savePlanChange(params.id, row_version, () => {
      const { name } = table.change(params.id, input)
      // Items on the shopping list refer to their plan by name, so update them in case the plan was
      // renamed.
      for (const { id, plan_name } of shopping.all())
        if (plan_name === before.name) shopping.change(id, { plan_name: name })
    })
    const upcoming = getRecordsLinkedToPlan(before).calendar.length
    // A date that is missing from the request means "unchanged", while null clears it. Sending
    // null for an end date that was set therefore counts as a move.
    const hasMoved =
      (input.start_date !== undefined && input.start_date !== before.start_date) ||
      (input.end_date !== undefined && input.end_date !== before.end_date)
    return { ...saved, propagation_offer: hasMoved, upcoming_linked_count: upcoming }
  })
  world.on('DELETE /api/plans/:id', ({ params, query }) => {
    const plan = table.get(params.id)
    const cleanup = query.get('cleanup_mode') ?? 'none'
    // Collected while the plan still exists, since the search needs its ID and name.
    const linkedRecords = getRecordsLinkedToPlan(plan)
    // With "none", linked records stay. Any other mode removes events that start in the future and
    // reminders that haven't been delivered. An event whose start can't be parsed stays, because
    // comparing NaN gives false.
    if (cleanup !== 'none') {
      for (const { id, fire_at } of linkedRecords.calendar)
        if (Date.parse(fire_at) > Date.now()) events.remove(id)
      for (const { id, status } of linkedRecords.reminders)
        if (status === 'active') world.use(reminders).table.remove(id)
    }
    // Only this mode touches the shopping list, and only items that are still needed or approved.
    // Items with another status, such as "received", stay.
    if (cleanup === 'cancel_upcoming_and_unbought')
      for (const { id, plan_name, status } of shopping.all())
        if (plan_name === plan.name && (status === 'needed' || status === 'approved'))
          shopping.remove(id)
    table.remove(plan.id)
    // The entries live in their own map, so removing the plan from the table doesn't remove them.
    entries.delete(plan.id)
  })
  world.on('GET /api/plans/:id/actions', ({ params }) => ({
    actions: getAllLinkedRecords(table.get(params.id)),
  }))

  world.on('GET /api/plans/:id/items', ({ params }) => {
    const plan = table.get(params.id)
    const { structure_mode: mode, product_state: state } = plan
    const all = getPlanEntries(plan.id)
    const isTree = mode === 'canonical_v2' || mode === 'canonical_v1'
    if (state) return { items: [], product_view: { structure_mode: mode, state, editable: false } }
    // For trees, the flat list contains the entries of all levels, and the nesting is given
    // separately in `tree`. For other modes, only the entries at the top level are returned.
    const sorted = isTree ? all : getChildEntries(null, all)
    return {
      items: sorted.map((entry) => toFlatPlanItem(entry, isTree)),
      product_view:
        mode === 'legacy'
          ? null
          : {
              structure_mode: mode,
              state: mode,
              editable: mode === 'canonical_v2',
              source_text: plan.full_text,
              entry_types: DEFAULT_PLAN_ENTRY_TYPES,
              tree: isTree
                ? getChildEntries(null, all).map((entry) => toPlanTreeNode(entry, all))
                : [],
            },
    }
  })
  world.on('POST /api/plans/:id/changes', ({ params, json }) => {
    const { change_set: set } = json<{
      change_set: { plan_ref: { version: number }; operations: Operation[] }
    }>()
    const plan = table.get(params.id)
    if (plan.structure_mode !== 'canonical_v2') throw refuse(422, 'This plan isn’t a tree.')
    // A request without a change set has no operations, but also no version, so savePlanChange
    // rejects it.
    const steps = set?.operations ?? []
    const answer = savePlanChange(plan.id, set?.plan_ref.version, () => {
      // Save the entries only after all operations have succeeded. If one fails, the plan stays
      // unchanged.
      let now = getPlanEntries(plan.id)
      // Each operation works on the result of the one before, so a later step can refer to an
      // entry that an earlier one added.
      for (const step of steps)
        if (step.type !== 'spawn_supplies') now = applyPlanOperation(now, step, world.nextId)
      // Supplies are handled in a second pass for two reasons. They are read from the finished
      // entries, including changes by operations that come later in the list. And adding to the
      // shopping list takes effect at once, so it has to wait until the other operations have
      // succeeded.
      for (const { type, node_ids = [] } of steps)
        if (type === 'spawn_supplies')
          for (const entry of now.filter(({ uuid }) => node_ids.includes(uuid)))
            addSuppliesToShoppingList(plan, entry)
      entries.set(plan.id, now)
    })
    return { ...answer, status: 'completed', warnings: [] }
  })

  /**
   * Adds the supplies that an entry of a plan needs to the shopping list. If `componentId` is set,
   * only adds those of this component.
   */
  function addSuppliesToShoppingList(
    { name }: Plan,
    { supplies: needed }: StoredEntry,
    componentId?: string,
  ): number {
    // For the sample meal "Soup for eight", the component "c-soup" selects the lentils and onions.
    // Without a component, the paper bowls, which belong to none, are selected as well.
    const selectedSupplies = needed.filter(
      (supply) => !componentId || supply.component_id === componentId,
    )
    for (const { name: title, quantity, unit } of selectedSupplies)
      shopping.add({ title, quantity: quantity ?? 1, unit, plan_name: name })
    return selectedSupplies.length
  }

  /** Changes a single entry of a plan, or deletes it if `getChanges` returns null. */
  function changeOrDeletePlanEntry(
    { params, json }: Call<'id' | 'item'>,
    getChanges: (entry: StoredEntry, plan: Plan) => Partial<StoredEntry> | null,
  ) {
    const savedEntry = getPlanEntries(params.id).find(({ id }) => id === Number(params.item))
    if (!savedEntry) throw refuse(404, 'This entry no longer exists.')
    return savePlanChange(params.id, json()['row_version'], () => {
      // Called only after the version check has passed, so getChanges may have effects of its own.
      // If it throws, the entry and the version stay as they are.
      const input = getChanges(savedEntry, table.get(params.id))
      entries.set(
        Number(params.id),
        getPlanEntries(params.id).flatMap((entry) => {
          // Compares objects, not IDs. If getChanges itself replaced this entry in the list,
          // nothing would match here and its result would be lost.
          if (entry !== savedEntry) return [entry]
          return input ? [{ ...entry, ...input }] : []
        }),
      )
    })
  }

  world.use(dashboard).registerSection('plans', () =>
    table
      .all()
      .filter(({ status }) => status === 'active' || status === 'draft')
      .toSorted((a, b) => b.updated_at.localeCompare(a.updated_at))
      .map(({ id, name, plan_type, status, row_version, updated_at }) => ({
        id,
        name,
        plan_type,
        status,
        latest_change_label: row_version > 1 ? 'Edited' : 'Created',
        updated_at,
      })),
  )

  // Adds the helpers to the table object itself, so users of this feature get them next to methods
  // such as `get` and `all`. A helper named like a table method would replace it. The array of
  // finders is shared, so pushing to it affects getAllLinkedRecords.
  return Object.assign(table, {
    getEntries: getPlanEntries,
    entries,
    savePlanChange,
    addSuppliesToShoppingList,
    changeEntry: changeOrDeletePlanEntry,
    addEntries: addPlanEntries,
    addReading: addMeasuredValue,
    createPlan,
    linkedRecordFinders,
  })
}

/**
 * A function instead of a constant, so that each call computes its own updated_at. With these
 * defaults, a new plan is an editable tree whose changes need the current version.
 */
const createDefaultPlanFields = (): Partial<Plan> => ({
  plan_type: 'generic',
  status: 'active',
  structure_mode: 'canonical_v2',
  product_state: null,
  row_version: 1,
  tags: null,
  start_date: null,
  end_date: null,
  instructions: null,
  folder_id: null,
  full_text: '',
  updated_at: new Date().toISOString(),
})

/**
 * Creates an entry of a plan for each line of a text. Lines that end with a colon or begin with "#"
 * become sections.
 */
export function parsePlanEntries(text: string): SampleEntry[] {
  const entries: SampleEntry[] = []
  for (const line of text
    .split('\n')
    .map((it) => it.trim())
    .filter(Boolean)) {
    // Removes one list marker and then any heading signs: "2) Call the office" becomes "Call the
    // office", and "## Food" becomes "Food".
    const title = line.replace(/^(?:[-*•]|\d+[.)])\s*/, '').replace(/^#+\s*/, '')
    // The "#" is looked for in the whole line, because the title has already lost it.
    if (/:$/.test(title) || line.startsWith('#'))
      entries.push({
        title: title.replace(/:$/, ''),
        kind: 'section',
        role: 'task_group',
        inside: [],
      })
    else {
      const entry: SampleEntry = { title, role: 'task', status: 'pending' }
      // A section stays open until the next one begins, so sections don't nest. For example, "Call
      // the office", "Food:" and "- Soup" give a task at the top level, followed by the section
      // "Food" with "Soup" inside.
      const open = entries.at(-1)
      if (open?.inside) open.inside.push(entry)
      else entries.push(entry)
    }
  }
  return entries
}
