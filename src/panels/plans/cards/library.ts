import { plansRequest } from '../plans.ts'

export interface LibraryEntry {
  id: number
  title: string
  plan_id: number
  plan_name: string
  recipe_count: number
  ingredient_count: number
}

interface LibraryPlan {
  id: number
  name: string
  status: string
}

/** The entries of other plans of a type. */
export async function loadEntryLibrary(plan_type: string, signal?: AbortSignal) {
  const { items, plans } = await plansRequest<{ items?: LibraryEntry[]; plans?: LibraryPlan[] }>(
    '/api/plan-items/library',
    { query: { plan_type }, signal, unreachable: 'Failed to load items' },
  )
  return { items: items ?? [], plans: plans ?? [] }
}

/** A recipe, booking or the like that another entry has. */
export interface LibraryComponent {
  source_item_id: number
  recipe_id: string
  title: string
  url?: string | null
  notes?: string | null
  ingredient_count?: number
}

export async function loadComponentLibrary(plan_type: string, signal?: AbortSignal) {
  const { recipes } = await plansRequest<{ recipes?: LibraryComponent[] }>(
    '/api/plan-items/recipes/library',
    { query: { plan_type }, signal, unreachable: 'The library could not be loaded.' },
  )
  return recipes ?? []
}
