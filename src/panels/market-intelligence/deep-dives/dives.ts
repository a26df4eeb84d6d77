import { formatCount } from '../../../lib/text.ts'
import type { DeepDive } from '../records.ts'

export const adText = ({ google_ads_active }: DeepDive, place: string): string =>
  `${google_ads_active ? 'Ad' : 'No ad'} observed in ${place}`

/** Those that were made for this company, out of a list's. */
export const ofCompany = (dives: readonly DeepDive[], companyId: number | null) =>
  dives.filter(({ company_id }) => company_id === companyId)

export const ofFocus = (dives: readonly DeepDive[], focus: string) =>
  dives.filter(({ research_focus }) => research_focus === focus.trim())

/** Each question that was asked, in the order of asking. */
export const focusesIn = (dives: readonly DeepDive[]): string[] => [
  ...new Set(dives.flatMap(({ research_focus }) => research_focus || [])),
]

export const diveOf = (dives: readonly DeepDive[], id: number | undefined) =>
  dives.find(({ result_id }) => result_id === id)

const MAX_AT_ONCE = 5

/** Why these can't be studied together, if so. */
export function complaintAbout(ids: readonly number[]): string | null {
  if (ids.length === 0) return 'Select enriched businesses to deep dive'
  return ids.length > MAX_AT_ONCE ? `Maximum ${MAX_AT_ONCE} businesses per deep dive` : null
}

export const pagesOf = ({ indexed_pages }: DeepDive): string =>
  indexed_pages === null ? '?' : formatCount(indexed_pages)
