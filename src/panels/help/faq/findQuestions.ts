import { normalizeForSearch, createSearchMatcher } from '../../../lib/text.ts'
import { FAQ_CATEGORIES, type FaqCategory, type FaqItem } from './faqs.tsx'

interface Question extends FaqItem {
  /**
   * Category and index in the unfiltered list, such as "talking-2", so that expanded questions stay
   * expanded during a search.
   */
  key: string
}

export interface FoundCategory extends Omit<FaqCategory, 'items'> {
  items: readonly Question[]
}

/**
 * Returns the text to search for. It's empty for a single letter, which would match almost
 * everything.
 */
export const normalizeQuery = (search: string) => {
  const query = normalizeForSearch(search.trim())
  return query.length < 2 ? '' : query
}

/**
 * Returns the questions to display, grouped by category. During a search, `category` is ignored.
 */
export function findQuestions(search: string, category = 'all'): FoundCategory[] {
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
