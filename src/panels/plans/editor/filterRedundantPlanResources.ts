import { toArrayOrEmpty } from '../../../lib/read.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'

/** Removes the components of a note, its "resources," that only repeat its title and text. */
export function filterRedundantPlanResources(
  note: PlanItem,
  components: PlanComponent[],
): PlanComponent[] {
  const noteText = (note.notes || note.overview).trim()
  if (!noteText) return components
  return components.filter(
    (component) =>
      component.title !== note.title ||
      component.overview.trim() !== noteText ||
      hasOtherData(component, note),
  )
}

/** Returns whether a component contains anything besides a title and an overview. */
function hasOtherData(component: PlanComponent, { supplies }: PlanItem): boolean {
  // List all known fields, so that `unknownFields` contains only those that `PlanComponent` lacks.
  // Stored components can have such fields.
  const {
    id,
    type: _type,
    title: _title,
    overview: _overview,
    url,
    notes,
    instructions,
    is_placeholder,
    fields,
    enrichment,
    resources,
    ...unknownFields
  } = component as PlanComponent & { resources?: unknown }
  const isEnriched = Boolean(enrichment?.state) && enrichment?.state !== 'not_applicable'
  return (
    Boolean(url || notes || instructions) ||
    is_placeholder ||
    isEnriched ||
    supplies.some(({ component_id }) => component_id === id) ||
    toArrayOrEmpty(resources).length > 0 ||
    Object.keys(fields).length > 0 ||
    Object.keys(unknownFields).length > 0
  )
}
