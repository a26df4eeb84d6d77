import type { PlanEntryType } from '../kinds.ts'
import type { PlanComponent, Supply } from '../componentRecords.ts'
import type { PlanEntries, PlanItem } from '../entryRecords.ts'
import type { LogReading } from '../treeRecords.ts'

/**
 * Functions that build the requests for changing the entries of a plan. There are two versions, one
 * for trees of nested entries and one for legacy plans, so that callers don't have to distinguish
 * them.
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
 * Builds a request that changes a plan. Called just before the request is sent, because the plan
 * may have changed since the user's click. `newId` is a unique id for a record that the request
 * creates.
 */
export type RequestBuilder = (
  latestEntries: PlanEntries,
  newId: string,
) => ChangeSet | EndpointRequest

/** Several changes to a plan that the service applies together or not at all. */
export interface ChangeSet {
  operations: readonly Operation[]
  /** The expected results of the operations. The service has to verify them. */
  outcomes?: readonly ExpectedOutcome[]
}

export interface Operation {
  type: string
  [field: string]: unknown
}

interface ExpectedOutcome {
  type: string
  [field: string]: unknown
}

/** A request to an endpoint of its own, instead of operations. */
interface EndpointRequest {
  method: 'POST' | 'PATCH' | 'DELETE'
  /** Path of the request, relative to the URL of the plan. */
  path: string
  json?: object | undefined
}

export interface EntryInput {
  /** The entry to change, or null to add a new one. */
  item: PlanItem | null
  entryType: PlanEntryType
  /** Id of the section or entry that contains this entry. Null at the top level. */
  parentId: string | null
  title: string
  weekday: string
  item_date: string
  item_time: string
  notes: string
  components: readonly PlanComponent[]
  /** The values of a log entry. Null for other types. */
  log: LogReading | null
}

export interface ComponentInput {
  title: string
  url: string
  notes: string
  /**
   * ID of the existing component that this one replaces. Null if this one is added without
   * replacing any.
   */
  replaceId: string | null
  /**
   * The component to copy, such as a recipe, including everything that belongs to it. Null for a
   * new component.
   */
  copiedComponent: { source_item_id: number; recipe_id: string } | null
}

export interface SupplyInput {
  name: string
  quantity: number | null
  unit: string
  /**
   * Id of the component to which the supply belongs. Empty if the whole entry shares the supply.
   */
  component_id: string
}
