import type { Tone } from '../../kit/ui/index.ts'
import type { ShoppingList, StatusView } from './supplies.ts'

export const STATUS_VIEWS: { value: StatusView; label: string }[] = [
  { value: 'pending', label: 'Pending' },
  { value: 'ordered', label: 'Ordered' },
  { value: 'received', label: 'Received' },
  { value: 'all', label: 'All' },
]

interface Status {
  value: string
  label: string
  tone: Tone
  /** The next status, which a click on the item's button sets. Missing if there is none. */
  next?: string
}

/** An unknown status is displayed as "Needed", but without a next status. */
const UNKNOWN_STATUS: Status = { value: 'needed', label: 'Needed', tone: 'warning' }

export const STATUSES: Status[] = [
  { value: 'needed', label: 'Needed', tone: 'warning', next: 'ordered' },
  { value: 'approved', label: 'Approved', tone: 'info', next: 'ordered' },
  { value: 'ordered', label: 'Ordered', tone: 'accent', next: 'received' },
  { value: 'received', label: 'Received', tone: 'success' },
  { value: 'cancelled', label: 'Cancelled', tone: 'neutral' },
]

export const getSupplyStatusDisplay = (status: string): Status =>
  STATUSES.find(({ value }) => value === status) ?? UNKNOWN_STATUS

export const PRIORITIES = [
  { value: 'low', label: 'Low' },
  { value: 'medium', label: 'Medium' },
  { value: 'high', label: 'High' },
  { value: 'urgent', label: 'Urgent' },
]

const PRIORITY_TONES: Record<string, Tone> = {
  urgent: 'error',
  high: 'warning',
  low: 'neutral',
}
export const getPriorityTone = (priority: string): Tone => PRIORITY_TONES[priority] ?? 'info'

export const LIST_COLORS = [
  { value: '#10b981', label: 'Green' },
  { value: '#6366f1', label: 'Indigo' },
  { value: '#f59e0b', label: 'Amber' },
  { value: '#ec4899', label: 'Pink' },
  { value: '#ef4444', label: 'Red' },
  { value: '#0ea5e9', label: 'Blue' },
  { value: '#8b5cf6', label: 'Violet' },
  { value: '#6b7280', label: 'Gray' },
]

export const BUDGET_CATEGORIES = [
  'General',
  'Groceries',
  'Office Supplies',
  'Hardware',
  'Events',
  'Travel',
  'Education',
  'Health',
]

export const GENERAL_LIST = 'General'

/** Returns the options for selecting a list. "General" always exists and comes first. */
export const getShoppingListOptions = (
  lists: readonly ShoppingList[],
  { withVendor = false } = {},
) => [
  { value: GENERAL_LIST, label: GENERAL_LIST },
  ...lists
    .filter(({ name }) => name !== GENERAL_LIST)
    .map(({ name, default_vendor: vendor }) => ({
      value: name,
      label: withVendor && vendor ? `${name} (${vendor})` : name,
    })),
]
