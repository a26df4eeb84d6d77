import { hasEditableTree } from './plans.ts'

const COMPONENT_LABELS_BY_PLAN_TYPE: Record<string, string> = {
  meal_plan: 'Recipe',
  meal: 'Recipe',
  lesson_plan: 'Reference',
  lesson: 'Reference',
  learning: 'Reference',
  trip: 'Booking',
  travel: 'Booking',
  training: 'Workout',
  workout: 'Workout',
  event: 'Detail',
  recovery: 'Protocol',
  care: 'Protocol',
  ritual: 'Source',
}

const COMPONENT_LABELS_BY_KIND: Record<string, string> = {
  recipe: 'Recipe',
  meal: 'Recipe',
  booking: 'Booking',
  reservation: 'Booking',
  workout: 'Workout',
  protocol: 'Protocol',
  source: 'Source',
  reference: 'Reference',
  detail: 'Detail',
}

const COMPONENT_KINDS_BY_ENTRY_ROLE: Record<string, string> = {
  meal: 'recipe',
  recipe: 'recipe',
  meal_item: 'recipe',
  booking: 'booking',
  reservation: 'booking',
  itinerary_item: 'booking',
  workout: 'workout',
  training: 'workout',
  protocol: 'protocol',
  care: 'protocol',
  recovery: 'protocol',
  source: 'reference',
  reference: 'reference',
}

interface EntryWithComponents {
  role: string
  components: readonly { type: string }[]
}

/**
 * Returns the word for the components of an entry, such as "Recipe" or "Booking". In trees, it
 * depends on the entry, and in legacy plans on the type of the plan.
 */
export function componentLabel(
  plan: { plan_type: string; structure_mode: string },
  entry: EntryWithComponents | null,
  { isPlural = false } = {},
): string {
  if (!entry || !hasEditableTree(plan)) return componentLabelForPlanType(plan.plan_type, isPlural)
  return pluralize(COMPONENT_LABELS_BY_KIND[componentKindOfItem(entry)] ?? 'Link', isPlural)
}

export const componentLabelForPlanType = (planType: string, isPlural = false): string =>
  pluralize(COMPONENT_LABELS_BY_PLAN_TYPE[planType.toLowerCase()] ?? 'Link', isPlural)

const pluralize = (label: string, isPlural: boolean) => (isPlural ? `${label}s` : label)

/** Returns the kind of an entry's components, such as "recipe," "booking," or "workout." */
export function componentKindOfItem({ role, components }: EntryWithComponents): string {
  const typedComponent = components.find(({ type }) => type !== '')
  return (
    typedComponent?.type.toLowerCase() ??
    COMPONENT_KINDS_BY_ENTRY_ROLE[role.toLowerCase()] ??
    'resource'
  )
}
