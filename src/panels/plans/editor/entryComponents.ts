import { toArrayOrEmpty, toObjectOrEmpty } from '../../../lib/read.ts'
import { componentKindOfItem, isTextEntry } from '../kinds.ts'
import type { PlanComponent, PlanItem, PlanNode } from '../records.ts'

/**
 * Returns the components of an entry, such as the recipes of a meal. If none of them has a text, the
 * first one displays the entry's own text, except in notes and logs.
 */
export function getEntryComponents(item: PlanItem, node: PlanNode | null): PlanComponent[] {
  const storedComponents = item.components.map((component, index) => ({
    ...component,
    // Older components are stored without an id.
    id: component.id || `r${item.id}-${index}`,
  }))
  if (item.node_kind === 'note') return filterRedundantPlanResources(item, storedComponents)
  const ownTexts = getOwnTexts(item)
  const hasOwnText = Object.values(ownTexts).some(Boolean)
  if (isTextEntry(item, node) || !hasOwnText || storedComponents.some(hasText))
    return storedComponents
  const [firstComponent, ...otherComponents] = storedComponents
  return firstComponent
    ? [fillMissingTexts(firstComponent, ownTexts), ...otherComponents]
    : [createComponentFromOwnTexts(item)]
}

const hasText = ({ overview, instructions }: PlanComponent) =>
  (overview + instructions).trim() !== ''

/** Returns the texts that belong to the entry itself, not to one of its components. */
const getOwnTexts = ({ overview, instructions, source_url }: PlanItem) => ({
  overview: overview.trim(),
  instructions: instructions.trim(),
  url: source_url.trim(),
})

const createComponentFromOwnTexts = (item: PlanItem): PlanComponent => ({
  ...createBlankPlanComponent(componentKindOfItem(item)),
  // Always the same id, because the user's changes to the component refer to it.
  id: `r${item.id}`,
  title: item.title,
  ...getOwnTexts(item),
})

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

/** Removes the components of a note, its "resources," that only repeat its title and text. */
function filterRedundantPlanResources(
  note: PlanItem,
  components: readonly PlanComponent[],
): PlanComponent[] {
  const noteText = (note.notes || note.overview).trim()
  const repeatsNote = ({ title, overview }: PlanComponent) =>
    noteText !== '' && title === note.title && overview.trim() === noteText
  return components.filter(
    (component) => !repeatsNote(component) || hasDataBesidesOverview(component, note),
  )
}

function hasDataBesidesOverview(component: PlanComponent, { supplies }: PlanItem): boolean {
  const { id, url, instructions, notes, is_placeholder, fields, enrichment } = component
  const hasOtherText = Boolean(url || instructions || notes)
  const hasCustomFields = Object.keys(fields).length > 0
  const hasUnknownFields = !Object.keys(component).every((name) => KNOWN_FIELDS.has(name))
  const hasResources = toArrayOrEmpty(toObjectOrEmpty(component)['resources']).length > 0
  const hasSupplies = supplies.some(({ component_id }) => component_id === id)
  const isEnriched = Boolean(enrichment?.state) && enrichment?.state !== 'not_applicable'
  return (
    hasOtherText ||
    hasCustomFields ||
    hasUnknownFields ||
    hasResources ||
    hasSupplies ||
    isEnriched ||
    is_placeholder
  )
}

/**
 * The fields of `PlanComponent`, and `resources`, which it doesn't list but stored components can
 * have. Any other field may contain data of its own.
 */
const KNOWN_FIELDS = new Set([...Object.keys(createBlankPlanComponent()), 'resources'])
