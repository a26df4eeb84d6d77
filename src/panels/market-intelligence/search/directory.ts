import type { Query } from '../../../lib/http.ts'

/** Initial values of the form for searching companies. */
export const NO_FILTERS = {
  name: '',
  keywords: '',
  locations: '',
  employees: '',
  technologies: '',
  revenue: '',
}

export type DirectoryFilters = typeof NO_FILTERS

/**
 * Returns the query parameters for a company search, with the names that the service expects.
 * Leaves out empty ones.
 */
export function buildDirectorySearchQuery(input: DirectoryFilters): Query {
  const filters = {
    name: input.name,
    keywords: input.keywords,
    locations: input.locations,
    employee_ranges: input.employees,
    technologies: input.technologies,
    revenue_ranges: input.revenue,
  }
  return Object.fromEntries(
    Object.entries(filters)
      .map(([name, text]) => [name, text.trim()])
      .filter(([, text]) => text),
  ) as Query
}

/** Describes the search in one line, which is saved with the list. */
export const describeDirectoryFilters = (input: DirectoryFilters) =>
  `Company: ${Object.values(input)
    .map((text) => text.trim())
    .filter(Boolean)
    .join(' · ')}`
