/*
 * Keeps shopping lists and their items in two tables and offers them to the app and to other
 * features. Items refer to their list by name and carry a copy of its scope, so the endpoints that
 * move items or rename and delete lists have to keep both in step. Adding, changing and removing
 * an item goes through wrappers that also update its reorder reminder. Visibility depends on the
 * signed-in user: team items are shared, personal ones belong to their requester.
 */
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../../src/lib/timeZones.ts'
import { JOBS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import reminders from '../reminders/reminders.ts'
import people from '../users/people.ts'

/**
 * An item on a shopping list. `category` holds the name of the list and not its id, so renaming a
 * list means rewriting its items. `scope` decides who sees the item.
 */
export interface SupplyItem {
  id: number
  title: string
  quantity: number
  unit: string | null
  status: 'needed' | 'approved' | 'ordered' | 'received' | 'cancelled'
  priority: 'urgent' | 'high' | 'medium' | 'low'
  /** Name of the shopping list that the item is on. */
  category: string
  scope: 'team' | 'personal'
  requester: number
  vendor_preference: string | null
  estimated_cost: number | null
  actual_cost: number | null
  project_tag: string | null
  plan_name: string | null
  description: string | null
  notes: string | null
  tracking_number: string | null
  expected_delivery: string | null
  is_recurring: boolean | 0 | 1
  reorder_interval_days: number | null
  received_at: string | null
}

/** A shopping list. The API calls it a category. */
export interface ShoppingList {
  id: number
  name: string
  color: string
  icon: string
  budget_category: string
  default_vendor: string | null
  scope: SupplyItem['scope']
  /** Id of the user who owns the shopping list. Ignored if the list belongs to the team. */
  owner: number
}

/**
 * Approved items still have to be bought, so they count as pending too.
 */
const VIEWS: Record<string, SupplyItem['status'][]> = {
  pending: ['needed', 'approved'],
  ordered: ['ordered'],
  received: ['received'],
}

interface Supplies extends Table<SupplyItem> {
  /** Returns the items on the team's shopping lists, and on the signed-in user's own lists. */
  getVisibleItems: () => SupplyItem[]
}

/**
 * Endpoints for shopping lists and their items. Users can also add the supplies that a plan needs.
 */
export default function supplies(world: World): Supplies {
  const currentSession = world.use(session)
  const { getName } = world.use(people)
  const lists: Table<ShoppingList> = world.table<ShoppingList>({
    item: 'list',
    blank: () => ({
      color: '#10b981',
      icon: 'cart',
      budget_category: 'General',
      default_vendor: null,
      owner: currentSession.user.id,
    }),
    check: {
      // Compares only lists of the same scope, and personal ones only with the user's own. Case
      // and outer spaces of the new name don't matter: " groceries" clashes with "Groceries".
      // Leaving out the list's own id lets it keep its name when something else changes.
      name(name, { id, scope }) {
        if (!name?.trim()) return 'Give the list a name.'
        const isTaken = getShoppingLists(scope).some(
          (other) => other.id !== id && other.name.toLowerCase() === name.trim().toLowerCase(),
        )
        return isTaken && 'You already have a list with that name.'
      },
    },
  })
  // Has to be declared before the loop below adds the first lists, because the name check calls it
  // and a constant can't be read before its declaration.
  const getShoppingLists = (scope: SupplyItem['scope']) =>
    lists
      .all()
      .filter(
        (list) =>
          list.scope === scope && (scope === 'team' || list.owner === currentSession.user.id),
      )
  for (const list of LISTS) lists.add(list)

  const items = world.table<SupplyItem>({
    item: 'item',
    blank: () => ({ ...DEFAULT_FIELDS, requester: currentSession.user.id }),
    sample: SAMPLE,
    check: {
      title(title) {
        if (!title?.trim()) return 'Enter what to buy.'
        return title.length > 255 && 'Keep the name under 256 characters.'
      },
      // A missing or non-numeric quantity becomes NaN or 0 and is refused as well. Fractions such
      // as 2.5 kg are fine.
      quantity: (quantity) => !(Number(quantity) > 0) && 'Enter a quantity greater than zero.',
      // Null and undefined mean that there is no interval, so they pass.
      reorder_interval_days: (days) =>
        days !== null && days !== undefined && days < 1 && 'Choose one day or more.',
    },
    save(item, previous) {
      // Only the step to "received" sets the time, and a time that was sent along wins. Later
      // edits of a received item therefore don't move the date from which its reorder interval
      // counts.
      const isNew = item.status === 'received' && previous?.status !== 'received'
      return {
        ...item,
        received_at: isNew ? (item.received_at ?? getCurrentIsoTime()) : item.received_at,
      }
    },
  })
  /**
   * Updates the reminder to reorder an item of the shopping list. Its interval begins when the item
   * was received, or when it was marked as recurring.
   */
  const syncReorderReminder = ({
    id,
    title,
    is_recurring,
    reorder_interval_days,
    received_at,
  }: SupplyItem) => {
    const { saveReminder, deleteReminder } = world.use(reminders)
    // `removeSupplyItemAndReminder` builds the same key, so the two must stay identical.
    const recordKey = `supply ${id}`
    // Also clears a reminder from earlier, for example after the user has switched off the
    // recurrence.
    if (!is_recurring || !reorder_interval_days) return deleteReminder(recordKey)
    // An item received on May 10 with an interval of 30 days gets the start June 9 at 09:00.
    // Without a receipt, `from` and `start` stay null.
    const from = received_at && formatLocalIsoDate(new Date(received_at))
    // The callback ends the recurrence with the table's own `change`. The wrapper
    // `changeSupplyItem` would sync the reminder once more.
    saveReminder(
      {
        recordKey,
        message: `Time to reorder: ${title}`,
        start: from && `${addDaysToIsoDate(from, reorder_interval_days)}T09:00`,
        frequency: 'days',
        interval: reorder_interval_days,
      },
      () => items.change(id, { is_recurring: false, reorder_interval_days: null }),
    )
  }
  const syncReminderAndReturnItem = (item: SupplyItem) => {
    syncReorderReminder(item)
    return item
  }
  const addSupplyItem = (input: Partial<SupplyItem>) => syncReminderAndReturnItem(items.add(input))
  const changeSupplyItem = (id: unknown, input: Partial<SupplyItem>) =>
    syncReminderAndReturnItem(items.change(id, input))
  const removeSupplyItemAndReminder = (id: unknown) => {
    // The id may be a string from another caller. `Number` gives it the same form as in the key
    // that was saved.
    world.use(reminders).deleteReminder(`supply ${Number(id)}`)
    return items.remove(id)
  }
  const isItemVisible = ({ scope, requester }: SupplyItem) =>
    scope === 'team' || requester === currentSession.user.id
  const getVisibleItems = () => items.all().filter(isItemVisible)
  // Team lists come first, so they win if a personal list has the same name. An unknown name gives
  // undefined, and the callers choose the fallback.
  const getShoppingListScope = (listName = 'General') =>
    [...getShoppingLists('team'), ...getShoppingLists('personal')].find(
      ({ name }) => name === listName,
    )?.scope
  // Another user's personal item gives 404 and not 403, so the answer doesn't reveal that it
  // exists.
  const getVisibleItemOrThrow = (id: string) => {
    const item = items.get(id)
    if (!isItemVisible(item)) throw refuse(404, 'This item no longer exists.')
    return item
  }

  /**
   * Converts an item of a shopping list to the format that is sent to the app. Only items of the
   * team include the name of the user who has requested them.
   */
  const toItemResponse = ({ requester, ...item }: SupplyItem) => ({
    ...item,
    requester_name: item.scope === 'team' ? getName(requester) : null,
  })
  world.on('GET /api/supplies', ({ query }) => {
    // Without a status, or with an unknown one, this is undefined and the filter lets every
    // visible item through.
    const statuses = VIEWS[query.get('status') ?? '']
    const matches = getVisibleItems().filter(({ status }) => !statuses || statuses.includes(status))
    return { items: matches.map(toItemResponse) }
  })
  world.on('GET /api/supplies/summary', () => {
    const getItemsByStatus = (...statuses: SupplyItem['status'][]) =>
      getVisibleItems().filter(({ status }) => statuses.includes(status))
    const pending = getItemsByStatus('needed', 'approved')
    // The first seven characters are year and month, as in "2031-04". The month is that of UTC,
    // because `toISOString` uses it.
    const month = getCurrentIsoTime().slice(0, 7)
    const receivedItems = getItemsByStatus('received').filter(({ received_at }) =>
      received_at?.startsWith(month),
    )
    // Costs are for the whole item and aren't multiplied by the quantity; a missing cost counts as
    // 0. The pending team items of the sample data give 150 + 266 + 18.5 = 434.5.
    const sumCosts = (field: 'estimated_cost' | 'actual_cost', selectedItems: SupplyItem[]) =>
      selectedItems.reduce((total, item) => total + Number(item[field] ?? 0), 0)
    return {
      pending_count: pending.length,
      ordered_count: getItemsByStatus('ordered').length,
      urgent_count: pending.filter(({ priority }) => priority === 'urgent').length,
      received_count: receivedItems.length,
      pending_estimate: sumCosts('estimated_cost', pending),
      received_total: sumCosts('actual_cost', receivedItems),
    }
  })
  world.on('POST /api/supplies', ({ json }) => {
    const input = json<SupplyItem>()
    // The list determines the scope, and the spread below puts it after the input so that a scope
    // in the request has no effect.
    const scope = getShoppingListScope(input.category) ?? 'team'
    return { success: true, item: toItemResponse(addSupplyItem({ ...input, scope })) }
  })
  world.on('PATCH /api/supplies/:id', ({ params, json }) => {
    const existing = getVisibleItemOrThrow(params.id)
    const input = json<SupplyItem>()
    // The scope changes only when the item moves to another list. The check for undefined matters,
    // because `getShoppingListScope` would otherwise look up "General" for a request that doesn't
    // mention the list.
    const isMoved = input.category !== undefined && input.category !== existing.category
    const scope = isMoved
      ? (getShoppingListScope(input.category) ?? existing.scope)
      : existing.scope
    return {
      success: true,
      item: toItemResponse(changeSupplyItem(existing.id, { ...input, scope })),
    }
  })
  world.on('DELETE /api/supplies/:id', ({ params }) => {
    removeSupplyItemAndReminder(getVisibleItemOrThrow(params.id).id)
  })

  world.on('GET /api/supplies/categories', () => ({
    categories: [...getShoppingLists('team'), ...getShoppingLists('personal')],
    team_categories: getShoppingLists('team'),
    personal_lists: getShoppingLists('personal'),
    meta: {
      team_count: getShoppingLists('team').length,
      personal_count: getShoppingLists('personal').length,
      is_solo: false,
      has_team_scope: true,
      show_requester_attribution: true,
    },
  }))
  world.on('POST /api/supplies/categories', ({ json }) => ({
    success: true,
    category: lists.add({ ...json<ShoppingList>(), scope: 'personal' }),
  }))
  // The team check comes first because the owner of a team list has no meaning.
  const getOwnShoppingList = (id: string) => {
    const list = lists.get(id)
    if (list.scope === 'team') throw refuse(403, 'You can’t delete the team’s lists.')
    if (list.owner !== currentSession.user.id) throw refuse(404, 'This list no longer exists.')
    return list
  }
  // The name alone isn't enough, since a team list and a personal list may share it.
  const getListItems = ({ name, scope }: ShoppingList) =>
    getVisibleItems().filter((item) => item.category === name && item.scope === scope)
  world.on('PATCH /api/supplies/categories/:id', ({ params, json }) => {
    const list = getOwnShoppingList(params.id)
    // Items are found by the list's old name, so they are collected before it is renamed.
    const moved = getListItems(list)
    // Takes the name from the saved list, so a request that only changes the color writes the same
    // name back to the items.
    const { name } = lists.change(list.id, json<ShoppingList>())
    for (const { id } of moved) items.change(id, { category: name })
  })
  world.on('DELETE /api/supplies/categories/:id', ({ params, query }) => {
    const list = getOwnShoppingList(params.id)
    // Items move to "General" unless the request asks to delete them, and they keep their personal
    // scope. Deleting goes through the wrapper to clear reminders too; moving doesn't need it, as
    // no reminder depends on the list.
    for (const { id } of getListItems(list))
      if (query.get('items') === 'delete') removeSupplyItemAndReminder(id)
      else items.change(id, { category: 'General' })
    lists.remove(list.id)
  })
  // The wrappers come after the spread and replace the table's own methods. Other features, such
  // as the assistant's shopping skill, thus keep the reminders up to date as well.
  return {
    ...items,
    getVisibleItems,
    add: addSupplyItem,
    change: changeSupplyItem,
    remove: removeSupplyItemAndReminder,
  }
}

const getCurrentIsoTime = () => new Date().toISOString()

/**
 * The people, suppliers and jobs are picked by position, so reordering them in the company data
 * changes the sample items.
 */
const [, tom] = PEOPLE
const [alder, northyard] = SUPPLIERS
const [harborStreet, bakery] = JOBS

/**
 * The requester is missing here because it depends on the session; `blank` adds it.
 */
const DEFAULT_FIELDS: Partial<SupplyItem> = {
  quantity: 1,
  unit: null,
  status: 'needed',
  priority: 'medium',
  category: 'General',
  scope: 'team',
  vendor_preference: null,
  estimated_cost: null,
  actual_cost: null,
  project_tag: null,
  plan_name: null,
  description: null,
  notes: null,
  tracking_number: null,
  expected_delivery: null,
  is_recurring: false,
  reorder_interval_days: null,
  received_at: null,
}

const LISTS: Partial<ShoppingList>[] = [
  { name: 'Van stock', color: '#f59e0b', scope: 'team', default_vendor: northyard.company },
  { name: 'Groceries', color: '#10b981', scope: 'personal', budget_category: 'Groceries' },
  { name: 'Workshop at home', color: '#6366f1', scope: 'personal', budget_category: 'Hardware' },
]

/**
 * Omitted fields come from DEFAULT_FIELDS: "Drip edge" is needed and on the list "General", "Chalk
 * line" has the quantity 1. Name and scope must both match an entry of LISTS for an item to belong
 * to that list.
 */
const SAMPLE: Partial<SupplyItem>[] = [
  {
    title: 'Chimney flashing, made to measure',
    quantity: 12,
    unit: 'pieces',
    priority: 'urgent',
    vendor_preference: alder.company,
    estimated_cost: 150,
    project_tag: harborStreet.name,
  },
  {
    title: 'Drip edge',
    quantity: 140,
    unit: 'ft',
    priority: 'high',
    estimated_cost: 266,
    project_tag: harborStreet.name,
  },
  {
    title: 'Gutter hangers',
    quantity: 60,
    status: 'ordered',
    requester: tom.id,
    vendor_preference: northyard.company,
    estimated_cost: 96,
    project_tag: bakery.name,
    expected_delivery: dateFromNow(2),
  },
  {
    title: 'Roofing nails, 32 mm',
    quantity: 2.5,
    unit: 'kg',
    category: 'Van stock',
    vendor_preference: northyard.company,
    estimated_cost: 18.5,
    is_recurring: true,
    reorder_interval_days: 30,
  },
  {
    title: 'Shingles for Harbor Street',
    quantity: 2,
    unit: 'pallets',
    status: 'ordered',
    priority: 'high',
    vendor_preference: alder.company,
    estimated_cost: 1240,
    project_tag: harborStreet.name,
    tracking_number: '1Z999AA10123456784',
    expected_delivery: dateFromNow(1),
  },
  {
    title: 'Chalk line',
    category: 'Van stock',
    status: 'received',
    requester: tom.id,
    estimated_cost: 12,
    actual_cost: 11,
    received_at: dateTimeFromNow(0, '07:30'),
  },
  { title: 'Coffee for the van', priority: 'low', scope: 'personal', category: 'Groceries' },
  { title: 'Oat milk', quantity: 6, priority: 'low', scope: 'personal', category: 'Groceries' },
]
