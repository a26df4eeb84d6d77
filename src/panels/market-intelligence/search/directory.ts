import type { Query } from '../../../lib/http.ts'

/** Empty form of the company search. */
export const NO_FILTERS = {
  name: '',
  keywords: '',
  locations: '',
  employees: '',
  technologies: '',
  revenue: '',
}

export type DirectoryFilters = typeof NO_FILTERS

/** Returns the parameters that the service expects, without empty ones. */
export function filtersOf(typed: DirectoryFilters): Query {
  const filters = {
    name: typed.name,
    keywords: typed.keywords,
    locations: typed.locations,
    employee_ranges: typed.employees,
    technologies: typed.technologies,
    revenue_ranges: typed.revenue,
  }
  return Object.fromEntries(
    Object.entries(filters)
      .map(([name, text]) => [name, text.trim()])
      .filter(([, text]) => text),
  ) as Query
}

/** Describes the search. The list is saved with this text. */
export const searchTextOf = (typed: DirectoryFilters) =>
  `Company: ${Object.values(typed)
    .map((text) => text.trim())
    .filter(Boolean)
    .join(' · ')}`
