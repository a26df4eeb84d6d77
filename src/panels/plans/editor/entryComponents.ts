import { toArrayOrEmpty, toObjectOrEmpty } from '../../../lib/read.ts'
import { componentKindOfItem, isTextEntry } from '../kinds.ts'
import { sortItemsByIdOrder } from '../nodes.ts'
import type { PlanComponent, PlanItem, PlanNode } from '../records.ts'

/**
 * Unsaved changes to the components of an entry, such as its recipes. They are stored separately
 * from the saved components, so that a component that is added elsewhere appears immediately.
 */
export interface ComponentEdits {
  changes: Record<string, Partial<PlanComponent>>
  /**
   * Components that were added in the editor. They stay in this list even after they were saved, if
   * the user was still typing.
   */
  added: PlanComponent[]
  /**
   * Ids of the components in the order that the user has chosen. Empty if the saved order wasn't
   * changed.
   */
  order: string[]
  /**
   * IDs of the components that the user has removed. If an entry has no components, its own text is
   * displayed as one, so its ID can be in this list, too.
   */
  removed: string[]
}

export const NO_EDITS: ComponentEdits = { changes: {}, added: [], order: [], removed: [] }

/** Returns the components of an entry with the unsaved changes. */
export const applyComponentEdits = (
  storedComponents: readonly PlanComponent[],
  { changes, added, order, removed }: ComponentEdits,
): PlanComponent[] =>
  sortItemsByIdOrder(
    [
      ...storedComponents,
      ...added.filter(({ id }) => !storedComponents.some((other) => other.id === id)),
    ]
      .filter(({ id }) => !removed.includes(id))
      .map((component) => ({ ...component, ...changes[component.id] })),
    order,
  )

/**
 * Returns the components of an entry. If none of them has a text, the first one displays the
 * entry's own text, except in notes and logs.
 */
export function getEntryComponents(item: PlanItem, node: PlanNode | null): PlanComponent[] {
  const storedComponents = item.components.map((component, index) => ({
    ...component,
    id: component.id || `r${item.id}-${index}`,
  }))
  if (item.node_kind === 'note') return filterRedundantPlanResources(item, storedComponents)
  const ownTexts = getOwnTexts(item)
  const hasOwnText = Object.values(ownTexts).some(Boolean)
  if (isTextEntry(item, node) || !hasOwnText) return storedComponents
  if (storedComponents.length === 0) return [createComponentFromOwnTexts(item)]
  const hasComponentText = storedComponents.some(({ overview, instructions }) =>
    (overview + instructions).trim(),
  )
  if (hasComponentText) return storedComponents
  return storedComponents.map((component, index) =>
    index === 0 ? fillMissingTexts(component, ownTexts) : component,
  )
}

/** Returns the texts that belong to the entry itself, not to one of its components. */
const getOwnTexts = ({ overview, instructions, source_url }: PlanItem) => ({
  overview: overview.trim(),
  instructions: instructions.trim(),
  url: source_url.trim(),
})

const createComponentFromOwnTexts = (item: PlanItem): PlanComponent => ({
  ...createBlankPlanComponent(componentKindOfItem(item)),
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

/**
 * Removes components, which are also called resources, if they only repeat the title and text of
 * their note.
 */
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
  const hasOtherFields =
    Object.keys(fields).length > 0 || !Object.keys(component).every((key) => PLAIN_FIELDS.has(key))
  const hasResources = toArrayOrEmpty(toObjectOrEmpty(component)['resources']).length > 0
  const hasSupplies = supplies.some(({ component_id }) => component_id === id)
  const isEnriched = Boolean(enrichment?.state) && enrichment?.state !== 'not_applicable'
  return (
    hasOtherText || hasOtherFields || hasResources || hasSupplies || isEnriched || is_placeholder
  )
}

/**
 * The fields that a component of a note can have if it only repeats the note. Stored components can
 * also have fields that `PlanComponent` doesn't list, such as `resources`. A component with any
 * other field is kept, because it may contain data of its own.
 */
const PLAIN_FIELDS = new Set(Object.keys(createBlankPlanComponent()).concat('resources'))
