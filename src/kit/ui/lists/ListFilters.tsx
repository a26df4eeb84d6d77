import type { ReactNode } from 'react'
import { Section } from '../sections/Section.tsx'
import './list-filters.css'

interface ListFiltersProps {
  /** Whether a filter is hiding entries. The title says so while the filters are collapsed. */
  active: boolean
  children: ReactNode
}

/** Filters for a list, next to its search field in a `Toolbar`. On phones, they are collapsed. */
export const ListFilters = ({ active, children }: ListFiltersProps) => (
  <Section
    title={active ? 'Filters applied' : 'Filters'}
    isCollapsedOnPhone
    hidesTitleFromAssistant
    className="qv-section-quiet qv-list-filters"
  >
    {children}
  </Section>
)
