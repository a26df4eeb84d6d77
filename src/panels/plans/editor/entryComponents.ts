import { componentKindOfItem } from '../componentLabels.ts'
import { isTextEntry } from '../kinds.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import { filterRedundantPlanResources } from './filterRedundantPlanResources.ts'

/**
 * Returns the components of an entry, such as the recipes of a meal. If none of them has a text, the
 * first one displays the entry's own text. Notes and logs don't do this, because the editor has a
 * separate field for their text.
 */
export function getEntryComponents(item: PlanItem, node: PlanNode | null): PlanComponent[] {
  const components = item.components.map((component, index) => ({
    ...component,
    id: component.id || getIdOfLegacyComponent(item, index),
  }))
  // Some components of notes only repeat the note's own text.
  if (item.node_kind === 'note') return filterRedundantPlanResources(item, components)
  const hasOwnTextField = isTextEntry(item, node)
  if (hasOwnTextField || components.some(hasText)) return components
  return addOwnTexts(item, components)
}

/** Returns the component that displays the entry's own text if it has no others. */
export function getOwnTextComponent(item: PlanItem): PlanComponent | undefined {
  const itemWithoutComponents = { ...item, components: [] }
  const [ownTextComponent] = getEntryComponents(itemWithoutComponents, null)
  return ownTextComponent
}

const hasText = ({ overview, instructions }: PlanComponent) =>
  (overview + instructions).trim() !== ''

/** Returns the texts that belong to the entry itself, not to one of its components. */
const getOwnTexts = ({ overview, instructions, source_url }: PlanItem) => ({
  overview: overview.trim(),
  instructions: instructions.trim(),
  url: source_url.trim(),
})

/** Displays the entry's own texts in its first component. If it has none, creates one. */
function addOwnTexts(item: PlanItem, components: PlanComponent[]): PlanComponent[] {
  const ownTexts = getOwnTexts(item)
  if (!Object.values(ownTexts).some(Boolean)) return components
  const [first, ...others] = components
  if (first) return [fillMissingTexts(first, ownTexts), ...others]
  const newComponent = createBlankPlanComponent(componentKindOfItem(item))
  return [{ ...newComponent, id: getIdOfOwnTexts(item), title: item.title, ...ownTexts }]
}

const fillMissingTexts = (
  component: PlanComponent,
  texts: ReturnType<typeof getOwnTexts>,
): PlanComponent => ({
  ...component,
  overview: component.overview || texts.overview,
  instructions: component.instructions || texts.instructions,
  url: component.url || texts.url,
})

export const createBlankPlanComponent = (type = ''): PlanComponent => ({
  id: newComponentLocalId(),
  type,
  title: '',
  url: '',
  notes: '',
  overview: '',
  instructions: '',
  is_placeholder: false,
  fields: {},
  enrichment: null,
})

const newComponentLocalId = () => `r${Math.random().toString(36).slice(2, 9)}`

// Legacy components are stored without an id, and an entry's own texts aren't stored as a component.
// Their ids have to be the same each time, because the user's unsaved changes refer to them.
const getIdOfLegacyComponent = ({ id }: PlanItem, index: number) => `r${id}-${index}`
const getIdOfOwnTexts = ({ id }: PlanItem) => `r${id}`
