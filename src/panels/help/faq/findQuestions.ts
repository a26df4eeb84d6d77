import { normalizeForSearch, createSearchMatcher } from '../../../lib/text.ts'
import { FAQ_CATEGORIES, type FaqCategory, type FaqItem } from './faqs.tsx'

interface Question extends FaqItem {
  /**
   * Contains the index in the whole category, so that an expanded answer stays the same during a
   * search.
   */
  key: string
}

export interface FoundCategory extends Omit<FaqCategory, 'items'> {
  items: readonly Question[]
}

/** Searches start with the second letter, because a single one matches almost everything. */
export const normalizeQuery = (search: string) => {
  const query = normalizeForSearch(search.trim())
  return query.length < 2 ? '' : query
}

/** Returns the questions to display. A search includes all categories. */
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
