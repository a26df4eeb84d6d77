/*
 * Registers the requests that add, change, move, copy and remove single entries of a plan, along
 * with their recipes and supplies. A change to one existing entry goes through `changeEntry`,
 * whose callback gets the entry and returns the fields to replace. Adding, copying and reordering
 * affect the list, so they run inside `savePlanChange` with the request’s `row_version`. Recipes
 * are stored as an entry’s components, and a supply belongs to one through its `component_id`, so
 * the two have to be changed together.
 */
import { randomUUID } from 'node:crypto'
import { refuse, type World } from '../../world/world.ts'
import { removeEntryComponent } from './changes.ts'
import plans from './plans.ts'
import {
  createBlankPlanEntry,
  getChildEntries,
  type StoredComponent,
  type StoredEntry,
  type StoredSupply,
} from './storedEntries.ts'

/**
 * The request’s shape differs from the stored one: `recipes` is saved as `components`, and the
 * day, date and time are grouped under `schedule`.
 */
interface EntryInput {
  title: string
  weekday: string | null
  item_date: string | null
  item_time: string | null
  notes: string | null
  recipes: StoredComponent[]
}

/**
 * Shared by two endpoints that name the recipe to replace differently: attaching reads
 * `replace_recipe_id`, and copying reads `replace_component_id`.
 */
interface CopyRequest {
  source_item_id: number
  recipe_id: string
  title: string
  url: string
  notes: string
  replace_component_id: string | null
  mode: string
  replace_recipe_id: string
}

/**
 * Endpoints that change a single entry of a plan. Older plans, whose entries are a flat list, use
 * all of these endpoints. For newer plans, whose entries are a tree, the app mostly sends several
 * changes at once instead.
 */
export default function plansEntries(world: World) {
  const planStore = world.use(plans)
  const { getEntries, changeEntry } = planStore
  // Covers all plans, so an entry or a recipe can be copied from one plan to another.
  const getEntriesWithPlans = () =>
    planStore.all().flatMap((plan) => getEntries(plan.id).map((entry) => ({ plan, entry })))

  // Fields that are left out become null or an empty list. This also applies to a PATCH, so its
  // body has to contain everything that should stay, except the supplies, which aren’t touched.
  const parseEntryInput = ({ title, notes, recipes, ...schedule }: Partial<EntryInput>) => {
    if (!title?.trim()) throw refuse(422, 'Give the entry a title.')
    return {
      title,
      notes: notes ?? null,
      components: recipes ?? [],
      schedule: {
        weekday: schedule.weekday ?? null,
        item_date: schedule.item_date ?? null,
        item_time: schedule.item_time ?? null,
      },
    }
  }
  const addPlanEntry = (planId: string, input: Partial<StoredEntry>) => {
    const existingEntries = getEntries(planId)
    // The zeros make the order of the strings match the order of the numbers. In a plan with two
    // entries, the next one gets “a000003”.
    const position = `a${String(existingEntries.length + 1).padStart(6, '0')}`
    // `id` and `position` come after the input, so a copied entry doesn’t keep those of its
    // source.
    const entry = {
      ...createBlankPlanEntry(),
      ...input,
      id: world.nextId(),
      position,
    } as StoredEntry
    // The id from the path is a string, but the entries are stored under a number.
    planStore.entries.set(Number(planId), [...existingEntries, entry])
    return entry.id
  }
  const buildStoredSupply = ({
    name,
    quantity,
    unit,
    merge_group,
  }: Partial<SupplyInput>): StoredSupply => {
    // Refuses a missing name as well as one that consists of spaces.
    if (!name?.trim()) throw refuse(422, 'Give it a name.')
    return {
      id: world.nextId(),
      uuid: randomUUID(),
      name,
      quantity: quantity ?? null,
      unit: unit ?? null,
      notes: null,
      component_id: merge_group ?? null,
    }
  }

  world.on('POST /api/plans/:id/items', ({ params, json }) => {
    // Parsed before `savePlanChange` is called, so an entry without a title is refused before
    // saving starts.
    const input = parseEntryInput(json<EntryInput>())
    return planStore.savePlanChange(params.id, json()['row_version'], () =>
      addPlanEntry(params.id, input),
    )
  })
  world.on('PATCH /api/plans/:id/items/:item', (call) =>
    changeEntry(call, () => parseEntryInput(call.json<EntryInput>())),
  )
  // Returning null instead of changes removes the entry.
  world.on('DELETE /api/plans/:id/items/:item', (call) => changeEntry(call, () => null))
  // The old schedule is spread first so that the date and the time stay when the weekday changes.
  world.on('POST /api/plans/:id/items/:item/move', (call) =>
    changeEntry(call, ({ schedule }) => ({
      schedule: { ...schedule, weekday: String(call.json()['weekday']) },
    })),
  )
  world.on('POST /api/plans/:id/items/reorder', ({ params, json }) => {
    const { ordered_item_ids: ids = [] } = json<{ ordered_item_ids: number[] }>()
    const topLevelEntries = getChildEntries(null, getEntries(params.id))
    // An entry that isn’t in the request would get the index -1 and so the position “a000000”,
    // ahead of the others. This happens when the client’s list is out of date. With the ids 7, 9
    // and 4, entry 9 gets “a000002”.
    if (topLevelEntries.some(({ id }) => !ids.includes(id)))
      throw refuse(409, 'The list has changed.')
    return planStore.savePlanChange(params.id, json()['row_version'], () =>
      planStore.entries.set(
        Number(params.id),
        topLevelEntries.map((entry) => ({
          ...entry,
          position: `a${String(ids.indexOf(entry.id) + 1).padStart(6, '0')}`,
        })),
      ),
    )
  })

  /**
   * Adds a component and the supplies that it needs to an entry of a plan. If `replacedId` is set,
   * the component replaces the one with this id.
   */
  const addOrReplaceComponent = (
    { components, supplies }: StoredEntry,
    component: StoredComponent,
    replacedId: string | null | undefined,
    neededSupplies: StoredSupply[] = [],
  ) => ({
    components: replacedId
      ? components.map((existingComponent) =>
          existingComponent.id === replacedId
            ? { ...component, id: replacedId }
            : existingComponent,
        )
      : [...components, component],
    supplies: [
      ...supplies,
      ...neededSupplies.map((supply) => ({ ...supply, component_id: replacedId || component.id })),
    ],
  })
  world.on('POST /api/plans/:id/items/:item/attach-recipe', (call) =>
    changeEntry(call, (entry) => {
      const { title = '', url = '', notes = '', replace_recipe_id } = call.json<CopyRequest>()
      // Only a recipe with an address can be read by the enrich endpoint below.
      const enrichment = { state: url ? 'ready' : 'not_applicable' }
      const component = { id: `r${world.nextId()}`, title, url, notes, enrichment }
      // A replaced recipe passes its id on to the new one, so the supplies that are already linked
      // to it stay linked.
      return addOrReplaceComponent(entry, component, replace_recipe_id)
    }),
  )
  world.on('POST /api/plans/:id/items/:item/copy-recipe', (call) =>
    changeEntry(call, (entry) => {
      const input = call.json<CopyRequest>()
      const source = getEntriesWithPlans().find((it) => it.entry.id === input.source_item_id)?.entry
      const copied = source?.components.find(({ id }) => id === input.recipe_id)
      if (!source || !copied) throw refuse(404, 'This item no longer exists.')
      const { title = copied.title, url = '', notes = '' } = input
      // The copy gets an id of its own, so removing one of the two recipes leaves the other and
      // its supplies alone.
      const component = { ...copied, id: `c-${randomUUID()}`, title, url, notes }
      // These copies still point to the source’s recipe. `addOrReplaceComponent` links them to the
      // new one.
      const needed = source.supplies
        .filter(({ component_id }) => component_id === copied.id)
        .map((supply) => ({ ...supply, id: world.nextId(), uuid: randomUUID() }))
      return addOrReplaceComponent(entry, component, input.replace_component_id, needed)
    }),
  )
  world.on('DELETE /api/plans/:id/items/:item/recipes/:component', (call) =>
    changeEntry(call, (entry) => removeEntryComponent(entry, call.params.component)),
  )
  world.on('POST /api/plans/:id/items/copy', ({ params, json }) => {
    const source = getEntriesWithPlans().find(
      ({ entry }) => entry.id === json()['source_item_id'],
    )?.entry
    if (!source) throw refuse(404, 'This item no longer exists.')
    // The copy goes to the top level because the source’s parent may be in another plan. It gets a
    // new uuid because operations find entries by uuid.
    return planStore.savePlanChange(params.id, json()['row_version'], () =>
      addPlanEntry(params.id, { ...source, uuid: randomUUID(), parent_id: null }),
    )
  })

  world.on('POST /api/plans/:id/items/:item/supplies', (call) =>
    changeEntry(call, ({ supplies }) => ({
      supplies: [...supplies, buildStoredSupply(call.json<SupplyInput>())],
    })),
  )
  world.on('PATCH /api/plans/:id/items/:item/supplies/:supply', (call) =>
    changeEntry(call, ({ supplies }) => {
      // A `merge_group` that is left out keeps the supply’s link to its recipe, while null removes
      // the link. That’s why it is checked for undefined and not just for a missing value.
      const { merge_group, ...input } = call.json<SupplyInput>()
      const group = merge_group === undefined ? {} : { component_id: merge_group }
      return {
        supplies: supplies.map((supply) =>
          supply.id === Number(call.params.supply) ? { ...supply, ...input, ...group } : supply,
        ),
      }
    }),
  )
  world.on('DELETE /api/plans/:id/items/:item/supplies/:supply', (call) =>
    changeEntry(call, ({ supplies }) => ({
      supplies: supplies.filter(({ id }) => id !== Number(call.params.supply)),
    })),
  )
  world.on('POST /api/plans/:id/items/:item/spawn-supplies', (call) => {
    // Set inside the callback and read for the message afterwards, so `changeEntry` has to run its
    // callback before it returns.
    let count = 0
    const component = call.json<{ component_id: string }>().component_id
    // The empty object leaves the entry as it is: only the shopping list gets something new.
    const answer = changeEntry(call, (entry, plan) => {
      count = planStore.addSuppliesToShoppingList(plan, entry, component)
      return {}
    })
    return { ...answer, message: `Added ${count} to the shopping list.` }
  })

  /**
   * Simulates importing a recipe from a web page: the result is always the same soup. To test
   * errors, use a URL that contains "broken".
   */
  world.on('POST /api/plans/:id/items/:item/enrich', (call) => {
    // This answer stands if the callback finds no recipe with an address and returns early.
    let result: object = { ok: false, error: 'There’s no address to read.' }
    const componentId = call.json<{ component_id: string | null }>().component_id
    const answer = changeEntry(call, (entry) => {
      // Without a `component_id`, the first recipe that has an address is used.
      const component = entry.components.find(({ id, url }) =>
        componentId ? id === componentId : url,
      )
      if (!component?.url) return {}
      const hasFailed = component.url.includes('broken')
      const enrichment = hasFailed
        ? { state: 'failed', last_error: 'There’s no recipe on this page.' }
        : { state: 'succeeded' }
      // After a failed import the recipe is still saved with its new state, but no supplies are
      // added.
      const needed = hasFailed ? [] : SOUP.map(buildStoredSupply)
      result = hasFailed
        ? { ok: false, error: 'There’s no recipe on this page.' }
        : { ok: true, supplies_inserted: needed.length }
      // The recipe’s own id is passed as the one to replace, so it is updated in place instead of
      // being added a second time.
      return addOrReplaceComponent(entry, { ...component, enrichment }, component.id, needed)
    })
    // `result` is spread last so that its fields win over those of the same name in `answer`.
    return { ...answer, ...result }
  })

  // Sections are left out, as they aren’t entries to reuse. Without a type in the query, only
  // plans whose type is null match.
  const getEntriesOfPlanType = (type: string | null) =>
    getEntriesWithPlans().filter(
      ({ plan, entry }) => plan.plan_type === type && entry.kind !== 'section',
    )
  world.on('GET /api/plan-items/library', ({ query }) => {
    // The plans in the answer are taken from these entries. The pairs of one plan share the same
    // object, so a Set is enough to list it once, and a plan without a matching entry doesn’t
    // appear.
    const reusableEntries = getEntriesOfPlanType(query.get('plan_type'))
    return {
      items: reusableEntries.map(({ plan, entry }) => ({
        id: entry.id,
        title: entry.title,
        plan_id: plan.id,
        plan_name: plan.name,
        recipe_count: entry.components.length,
        ingredient_count: entry.supplies.length,
      })),
      plans: [...new Set(reusableEntries.map(({ plan }) => plan))].map(({ id, name, status }) => ({
        id,
        name,
        status,
      })),
    }
  })
  // Counts only the supplies linked to the recipe, whereas the library of entries above counts all
  // supplies of an entry.
  world.on('GET /api/plan-items/recipes/library', ({ query }) => ({
    recipes: getEntriesOfPlanType(query.get('plan_type')).flatMap(({ entry }) =>
      entry.components.map(({ id, title, url, notes }) => ({
        source_item_id: entry.id,
        recipe_id: id,
        title,
        url,
        notes,
        ingredient_count: entry.supplies.filter(({ component_id }) => component_id === id).length,
      })),
    ),
  }))
}

/**
 * `merge_group` is the id of the recipe that the supply belongs to, and is stored as
 * `component_id`.
 */
interface SupplyInput {
  name: string
  quantity: number | null
  unit: string | null
  merge_group: string | null
}

/**
 * Holds no ids, because `buildStoredSupply` creates new ones for each import. A missing unit is
 * stored as null.
 */
const SOUP: Partial<SupplyInput>[] = [
  { name: 'Yellow onions', quantity: 3 },
  { name: 'Stock', quantity: 2, unit: 'qt' },
  { name: 'Bread rolls', quantity: 12 },
]
