import { GENERAL_LIST } from './options.ts'
import { getShoppingListName, roundToThreeDecimals, type SupplyItem } from './supplies.ts'

/** The input in the form for a new item. */
export interface NewItem {
  title: string
  quantity: number | null
  category: string
  priority: string
  vendor: string
  cost: number | null
  project: string
  notes: string
}

export const NEW_ITEM: NewItem = {
  title: '',
  quantity: 1,
  category: GENERAL_LIST,
  priority: 'medium',
  vendor: '',
  cost: null,
  project: '',
  notes: '',
}

/** The input in the form that edits an item. The fields have the same names as in the service. */
export interface ItemDraft {
  title: string
  quantity: number | null
  unit: string
  priority: string
  status: string
  category: string
  estimated_cost: number | null
  actual_cost: number | null
  vendor_preference: string
  project_tag: string
  notes: string
  tracking_number: string
  expected_delivery: string
  is_recurring: boolean
  reorder_interval_days: number | null
}

export const toSupplyItemDraft = (item: SupplyItem): ItemDraft => ({
  title: item.title,
  quantity: item.quantity,
  unit: item.unit,
  priority: item.priority,
  status: item.status,
  category: getShoppingListName(item),
  estimated_cost: item.estimated_cost,
  actual_cost: item.actual_cost,
  vendor_preference: item.vendor_preference,
  project_tag: item.project_tag,
  notes: item.notes,
  tracking_number: item.tracking_number,
  expected_delivery: item.expected_delivery.slice(0, 10),
  is_recurring: item.is_recurring,
  reorder_interval_days: item.reorder_interval_days,
})

/**
 * Converts the changed fields of a supply item to the format of the service. Unchanged fields
 * aren't sent, so that changes by others are kept.
 */
export function toSupplyItemFields(changed: Partial<ItemDraft>): Record<string, unknown> {
  const { quantity, is_recurring, ...others } = changed
  // An empty text clears a field, which the service expects as null. The title is always sent as
  // text.
  const plainFields = Object.entries(others).map(([name, value]) => [
    name,
    value === '' && name !== 'title' ? null : value,
  ])
  return {
    ...Object.fromEntries(plainFields),
    ...(quantity !== undefined && { quantity: roundToThreeDecimals(quantity ?? 1) }),
    ...(is_recurring !== undefined && { is_recurring: is_recurring ? 1 : 0 }),
  }
}
