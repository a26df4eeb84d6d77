import { normalizeForSearch, createSearchMatcher } from '../../../lib/text.ts'
import { FAQ_CATEGORIES, type FaqCategory, type FaqItem } from './faqs.tsx'

interface Question extends FaqItem {
  /**
   * Category and index of the question in the unfiltered list, such as "talking-2". It stays the
   * same during a search, so that expanded questions stay expanded.
   */
  key: string
}

export interface FoundCategory extends Omit<FaqCategory, 'items'> {
  items: readonly Question[]
}

/**
 * Returns the normalized search text. Returns an empty string for a single letter, which would
 * match almost every question.
 */
export const normalizeQuery = (search: string) => {
  const query = normalizeForSearch(search.trim())
  return query.length < 2 ? '' : query
}

/**
 * Returns the help questions to display, grouped by category. A search finds questions of all
 * categories, even if a `category` is selected.
 */
export function findHelpQuestions(search: string, category = 'all'): FoundCategory[] {
  const query = normalizeQuery(search)
  const matchesSearch = createSearchMatcher(query)
  return FAQ_CATEGORIES.filter(({ id }) => query || category === 'all' || id === category)
    .map((each) => ({
      ...each,
      items: each.items
        .map((item, index) => ({ ...item, key: `${each.id}-${index}` }))
        .filter(({ q, a, tip }) => matchesSearch(q, a, tip)),
    }))
    .filter(({ items }) => items.length > 0)
}
