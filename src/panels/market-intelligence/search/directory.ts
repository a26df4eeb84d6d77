import type { Query } from '../../../lib/http.ts'

/** What is typed for a search in the directory of companies. */
export const NO_FILTERS = {
  name: '',
  keywords: '',
  locations: '',
  employees: '',
  technologies: '',
  revenue: '',
}

export type DirectoryFilters = typeof NO_FILTERS

/** Under the names that the service has for them, and only those that say something. */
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

/** The list is saved under them. */
export const searchTextOf = (typed: DirectoryFilters) =>
  `Company: ${Object.values(typed)
    .map((text) => text.trim())
    .filter(Boolean)
    .join(' · ')}`
