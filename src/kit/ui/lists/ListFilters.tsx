import type { ReactNode } from 'react'
import { Section } from '../sections/Section.tsx'
import './list-filters.css'

interface ListFiltersProps {
  /** Something is chosen there that leaves entries out: it is told while they are folded away. */
  active: boolean
  children: ReactNode
}

/** What narrows a list down, beside its search in a `Toolbar`. On phones it folds away there. */
export const ListFilters = ({ active, children }: ListFiltersProps) => (
  <Section
    title={active ? 'Filters applied' : 'Filters'}
    folds="phone"
    bare
    named={false}
    className="qv-section-quiet qv-list-filters"
  >
    {children}
  </Section>
)
