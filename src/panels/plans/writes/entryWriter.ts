import type { PlanEntryType } from '../kinds.ts'
import type { LogReading, PlanComponent, PlanEntries, PlanItem, Supply } from '../records.ts'

/**
 * Changes to the entries of a plan. Trees and flat lists are written in two ways; whoever writes
 * doesn't know which of them an entry needs.
 */
export interface EntryWriter {
  save(entry: EntryInput): Write
  remove(item: PlanItem): Write
  moveToWeekday(item: PlanItem, weekday: string): Write
  removeComponent(item: PlanItem, componentId: string): Write
  attachComponent(item: PlanItem, attachment: ComponentInput): Write
  addSupply(item: PlanItem, supply: SupplyInput): Write
  changeSupply(item: PlanItem, supply: Supply, changes: Partial<SupplyInput>): Write
  removeSupply(item: PlanItem, supply: Supply): Write
}

/** Made when its turn comes: by then the plan may have changed. `id` is new, and its own. */
export type Write = (now: PlanEntries, id: string) => ChangeSet | Call

/** All or nothing of it takes effect. */
export interface ChangeSet {
  operations: readonly Operation[]
  /** What the service has to make sure of. */
  outcomes?: readonly Operation[]
}

export interface Operation {
  type: string
  [field: string]: unknown
}

export interface Call {
  method: 'POST' | 'PATCH' | 'DELETE'
  /** After the plan's own address. */
  path: string
  json?: object | undefined
}

export interface EntryInput {
  /** Null for a new one. */
  item: PlanItem | null
  type: PlanEntryType
  /** Null at the top level. */
  parentId: string | null
  title: string
  weekday: string
  item_date: string
  item_time: string
  notes: string
  components: readonly PlanComponent[]
  log: LogReading | null
}

interface ComponentInput {
  title: string
  url: string
  notes: string
  /** The one that it replaces. */
  replaceId: string | null
  /** The one that it copies, with all that belongs to it. */
  source: { source_item_id: number; recipe_id: string } | null
}

export interface SupplyInput {
  name: string
  quantity: number | null
  unit: string
  /** Empty where all of the entry shares it. */
  component_id: string
}
