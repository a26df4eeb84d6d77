import { id, list, number, object, text, textId, type Read } from '../../../lib/read.ts'
import { plansRequest } from '../plans.ts'

const readLibrary = object({
  items: list(
    object({
      id,
      title: text,
      plan_id: number,
      plan_name: text,
      recipe_count: number,
      ingredient_count: number,
    }),
  ),
  plans: list(object({ id, name: text, status: text })),
})

/** Loads the entries of other plans of this type. */
export const loadReusablePlanEntries = (plan_type: string, signal?: AbortSignal) =>
  plansRequest('/api/plan-items/library', {
    query: { plan_type },
    signal,
    read: readLibrary,
    unreachable: 'Failed to load items',
  })

/** A component of an entry in another plan, such as a recipe or booking, which can be copied. */
const readReusablePlanComponent = object({
  source_item_id: id,
  recipe_id: textId,
  title: text,
  url: text,
  notes: text,
  ingredient_count: number,
})
export type ReusablePlanComponent = Read<typeof readReusablePlanComponent>

export async function loadReusablePlanComponents(plan_type: string, signal?: AbortSignal) {
  const { recipes } = await plansRequest('/api/plan-items/recipes/library', {
    query: { plan_type },
    signal,
    read: object({ recipes: list(readReusablePlanComponent) }),
    unreachable: 'The library could not be loaded.',
  })
  return recipes
}
