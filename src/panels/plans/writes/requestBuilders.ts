import type { PlanEntryType } from '../kinds.ts'
import type { LogReading, PlanComponent, PlanEntries, PlanItem, Supply } from '../records.ts'

/**
 * Functions that build the requests for changing the entries of a plan. There are two versions, for
 * trees and for flat lists, so that callers don't have to tell them apart.
 */
export interface EntryRequestBuilders {
  save(entry: EntryInput): RequestBuilder
  remove(item: PlanItem): RequestBuilder
  moveToWeekday(item: PlanItem, weekday: string): RequestBuilder
  removeComponent(item: PlanItem, componentId: string): RequestBuilder
  attachComponent(item: PlanItem, attachment: ComponentInput): RequestBuilder
  addSupply(item: PlanItem, supply: SupplyInput): RequestBuilder
  changeSupply(item: PlanItem, supply: Supply, changes: Partial<SupplyInput>): RequestBuilder
  removeSupply(item: PlanItem, supply: Supply): RequestBuilder
}

/**
 * Builds a request just before it's sent, because the plan may have changed since the user's click.
 * `id` is a new unique ID.
 */
export type RequestBuilder = (latestEntries: PlanEntries, id: string) => ChangeSet | Call

/** The operations are applied together or not at all. */
export interface ChangeSet {
  operations: readonly Operation[]
  /** Results that the service has to verify. */
  outcomes?: readonly Operation[]
}

export interface Operation {
  type: string
  [field: string]: unknown
}

export interface Call {
  method: 'POST' | 'PATCH' | 'DELETE'
  /** Appended to the address of the plan. */
  path: string
  json?: object | undefined
}

export interface EntryInput {
  /** Null for a new entry. */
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
  /** Id of the component to replace. */
  replaceId: string | null
  /** The component to copy, including everything that belongs to it. */
  source: { source_item_id: number; recipe_id: string } | null
}

export interface SupplyInput {
  name: string
  quantity: number | null
  unit: string
  /** Empty if the whole entry shares the supply. */
  component_id: string
}
