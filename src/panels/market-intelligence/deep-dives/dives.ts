import {
  companyOf,
  isSameId,
  listIn,
  numberIn,
  objectIn,
  objectsIn,
  type DeepDive,
} from '../records.ts'

/** What a dive holds beside its text, as far as it can be read. */
export function factsIn(dive: DeepDive) {
  const content = objectIn<{ article_sample_count: number; blog_post_count: number }>(
    dive.content_analysis,
  )
  return {
    rankings: objectsIn<{ keyword: string; position: number }>(dive.top_keywords),
    ads: objectsIn<{ keyword: string }>(dive.ad_keywords),
    technologies: listIn(dive.site_technologies).map(String),
    mentions: objectsIn<{ url?: string; title?: string; source?: string }>(dive.media_mentions),
    networks: Object.entries(
      objectIn<Record<string, { followers?: number; rating?: number } | null>>(
        dive.social_activity,
      ),
    ),
    articles: content.article_sample_count,
    posts: content.blog_post_count,
    isSampled: 'article_sample_count' in content,
  }
}

export const adText = ({ google_ads_active }: DeepDive, place: string): string =>
  `${google_ads_active ? 'Ad' : 'No ad'} observed in ${place}`

/** Those that were made for this company, out of a list's. */
export const ofCompany = (dives: readonly DeepDive[], companyId: number | null) =>
  dives.filter(({ company_id }) => companyOf(company_id) === companyId)

export const ofFocus = (dives: readonly DeepDive[], focus: string) =>
  dives.filter(({ research_focus }) => (research_focus ?? '') === focus.trim())

/** Each question that was asked, in the order of asking. */
export const focusesIn = (dives: readonly DeepDive[]): string[] => [
  ...new Set(dives.flatMap(({ research_focus }) => research_focus || [])),
]

export const diveOf = (dives: readonly DeepDive[], id: unknown) =>
  dives.find(({ result_id }) => isSameId(result_id, id))

export const MOST_AT_ONCE = 5

/** Why these can't be studied together, if so. */
export function complaintAbout(ids: readonly number[]): string | null {
  if (ids.length === 0) return 'Select enriched businesses to deep dive'
  return ids.length > MOST_AT_ONCE ? `Maximum ${MOST_AT_ONCE} businesses per deep dive` : null
}

export const pagesOf = ({ indexed_pages }: DeepDive): string =>
  typeof indexed_pages === 'number' ? numberIn(indexed_pages).toLocaleString() : '?'
