import { formatCount } from '../../../lib/text.ts'
import type { DeepDive } from '../records.ts'

export const getGoogleAdPresenceText = ({ google_ads_active }: DeepDive, place: string): string =>
  `${google_ads_active ? 'Ad' : 'No ad'} observed in ${place}`

/**
 * Returns the deep dives (detailed research on single businesses) that were created for this
 * company.
 */
export const filterDeepDivesByCompany = (
  deepDives: readonly DeepDive[],
  companyId: number | null,
) => deepDives.filter(({ company_id }) => company_id === companyId)

export const filterDeepDivesByQuestion = (deepDives: readonly DeepDive[], question: string) =>
  deepDives.filter(({ research_focus }) => research_focus === question.trim())

/** Returns the research questions of these deep dives, without duplicates. */
export const getUniqueResearchQuestions = (deepDives: readonly DeepDive[]): string[] => [
  ...new Set(deepDives.flatMap(({ research_focus }) => research_focus || [])),
]

export const findDeepDiveForBusiness = (
  deepDives: readonly DeepDive[],
  businessId: number | undefined,
) => deepDives.find(({ result_id }) => result_id === businessId)

const MAX_BUSINESSES = 5

/** Returns why a deep dive into the selected businesses can't start, or null if it can. */
export function getDeepDiveSelectionError(ids: readonly number[]): string | null {
  if (ids.length === 0) return 'Select enriched businesses to deep dive'
  return ids.length > MAX_BUSINESSES ? `Maximum ${MAX_BUSINESSES} businesses per deep dive` : null
}

export const formatIndexedPageCount = ({ indexed_pages }: DeepDive): string =>
  indexed_pages === null ? '?' : formatCount(indexed_pages)
