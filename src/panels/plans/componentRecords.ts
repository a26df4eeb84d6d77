import { flag, number, object, optional, text, toObjectOrEmpty, type Read } from '../../lib/read.ts'

export const readEnrichment = object({ state: text, last_error: optional(text) })
export type Enrichment = Read<typeof readEnrichment>

/**
 * A component of a plan's entry, such as a recipe, booking or workout. When one of its fields
 * changes, the whole component is sent to the service.
 */
export const readPlanComponent = object({
  /** Id of the component. Empty for legacy components, which have no id. */
  id: text,
  type: text,
  title: text,
  url: text,
  notes: text,
  overview: text,
  instructions: text,
  is_placeholder: flag,
  fields: toObjectOrEmpty,
  /** Whether the service has read the web page to which the component links. */
  enrichment: optional(readEnrichment),
})
export type PlanComponent = Read<typeof readPlanComponent>

const readStoredSupply = object({
  /** Id of the supply. It's a number, except in plans with nested entries. */
  id: text,
  supply_uuid: text,
  name: text,
  quantity: optional(number),
  unit: text,
  notes: text,
  component_id: text,
  merge_group: text,
})

/** Reads a supply of an entry, such as an ingredient. */
export function readPlanSupply(value: unknown) {
  const supply = readStoredSupply(value)
  /**
   * The component of the entry to which the supply belongs. Legacy plans call this field
   * `merge_group`. It's empty if the supply is shared by the whole entry.
   */
  return { ...supply, component_id: supply.component_id || supply.merge_group }
}
export type Supply = Read<typeof readPlanSupply>
