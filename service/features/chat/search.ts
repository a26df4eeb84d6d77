/*
 * Searches the titles and messages of the conversations that the user can read. For each one,
 * `findConversationMatch` tries the types of match from the strictest to the loosest and stops at
 * the first that fits; its position in `MATCH_TYPES` then ranks the result. The endpoint
 * lowercases the search text once, and the helpers rely on that, since they lowercase only the
 * texts they compare it with.
 */
import type { World } from '../../world/world.ts'
import conversations, { type Conversation } from './conversations.ts'

/** The ways in which a conversation can match a search, from the best match to the worst. */
const MATCH_TYPES = [
  'exact_title',
  'exact_phrase',
  'numeric_equivalent',
  'full_terms',
  'partial',
] as const

/** Finds conversations by their titles and messages. */
export default function threadSearch(world: World) {
  const { getReadableThreads, getMessages } = world.use(conversations)

  world.on('GET /api/threads/search', ({ query }) => {
    const current = Number(query.get('current_thread_id'))
    const searchText = query.get('q')?.trim().toLowerCase() ?? ''
    if (searchText.length < 2) return []
    // Sorting is stable, so conversations of equal rank keep their order. The cut to 30 comes
    // last, so it drops the weakest matches.
    return getReadableThreads()
      .flatMap((thread) => {
        // The title comes first, so the excerpt is taken from it if it contains the term.
        const texts = [thread.title, ...getMessages(thread.id).map(({ message }) => message)]
        const match = findConversationMatch(thread, texts, searchText)
        return match ? [{ ...thread, ...match, is_current_thread: thread.id === current }] : []
      })
      .toSorted((a, b) => getMatchRank(a) - getMatchRank(b))
      .slice(0, 30)
  })
}

interface Match {
  search_match_type: (typeof MATCH_TYPES)[number]
  search_excerpt: string
  search_missing_terms: string[]
}

const getMatchRank = ({ search_match_type }: Match) => MATCH_TYPES.indexOf(search_match_type)

function findConversationMatch(
  { title }: Conversation,
  texts: string[],
  searchPhrase: string,
): Match | null {
  const createSearchMatchFields = (
    type: Match['search_match_type'],
    foundText: string,
    missingTerms: string[] = [],
  ) => ({
    search_match_type: type,
    search_excerpt: createExcerpt(texts, foundText),
    search_missing_terms: missingTerms,
  })
  const occursInTexts = (term: string) => texts.some((text) => text.toLowerCase().includes(term))

  if (title.toLowerCase() === searchPhrase)
    return createSearchMatchFields('exact_title', searchPhrase)
  if (occursInTexts(searchPhrase)) return createSearchMatchFields('exact_phrase', searchPhrase)
  // Holds the number as the conversation writes it, because the excerpt couldn't be found by the
  // searched form.
  const amount = findSameNumber(texts, searchPhrase)
  if (amount) return createSearchMatchFields('numeric_equivalent', amount)
  const terms = searchPhrase.split(/\s+/)
  // Terms may occur in different messages. For “moss zebra”, `first` is “moss” and `missing` is
  // [“zebra”], which makes the match partial.
  const [first] = terms.filter(occursInTexts)
  const missing = terms.filter((term) => !occursInTexts(term))
  return first
    ? createSearchMatchFields(missing.length > 0 ? 'partial' : 'full_terms', first, missing)
    : null
}

/** Finds the same number in another format: "11900" also finds "11,900". */
function findSameNumber(texts: string[], searchedNumber: string): string | undefined {
  // Accepts “$11,900” but not “18.5” or “12 bundles”.
  if (!/^\$?\d[\d,]*$/.test(searchedNumber)) return undefined
  const getDigits = (text: string) => text.replaceAll(/\D/g, '')
  const numbers = texts.flatMap((text) => text.match(/\d[\d,]*/g) ?? [])
  return numbers.find((number) => getDigits(number) === getDigits(searchedNumber))
}

/** Returns the text around the first occurrence of a search term. */
function createExcerpt(texts: string[], term: string): string {
  const text = texts.find((entry) => entry.toLowerCase().includes(term)) ?? ''
  const index = text.toLowerCase().indexOf(term)
  // Without `Math.max`, a term near the beginning would give a negative start, which `slice`
  // counts from the end.
  const [start, end] = [Math.max(0, index - 40), index + term.length + 80]
  const passage = text
    .slice(start, end)
    .replaceAll(/[\s|*#>]+/g, ' ')
    .trim()
  return `${start > 0 ? '…' : ''}${passage}${end < text.length ? '…' : ''}`
}
