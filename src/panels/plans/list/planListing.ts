import { createSearchMatcher } from '../../../lib/text.ts'
import type { ListedPlan } from '../records.ts'

export interface PlanListing {
  plans: ListedPlan[]
  hasRecords: boolean
}

/**
 * Returns an update that removes a deleted plan from the list. Use it before the list reloads.
 * Otherwise, the rows would move later, possibly just as the user clicks one.
 */
export const withoutPlan =
  (id: number) =>
  (shown: PlanListing): PlanListing => ({
    ...shown,
    plans: shown.plans.filter((plan) => plan.id !== id),
  })

/**
 * Returns the plans that match a search. It searches the stored values, so that "meal" finds plans
 * of the type "meal_plan".
 */
export function filterPlans(plans: readonly ListedPlan[], search: string): ListedPlan[] {
  const matchesSearch = createSearchMatcher(search)
  return plans.filter(({ name, plan_type, tags }) => matchesSearch(name, plan_type, tags))
}
