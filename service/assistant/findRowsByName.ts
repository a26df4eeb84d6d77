import type { Answer, Turn } from './answer.ts'
import { performOrAskToConfirm } from './performOrAskToConfirm.ts'
import { removeAllTimePhrases, removeTimePhrases } from './spans.ts'
import type { Entry } from './topics.ts'
import { rankByMatch, containsWords, createWordMatcher, removeFileExtension } from './words.ts'

export const removeExtensionFromMultiWordTitle = (title: string) =>
  title.includes(' ') ? removeFileExtension(title) : title

/**
 * Finds the record that a phrase mentions by its id, by another number, or by its full title.
 * Returns two records if the phrase contains the number of one and the title of another.
 * `minLength` excludes short numbers and titles, which would be ambiguous in a search through the
 * records of all tools.
 */
export function findMentionedEntries(
  entries: readonly Entry[],
  phrase: string,
  minLength: number,
): Entry[] {
  const isSaid = createWordMatcher(phrase)
  // Ignore the numbers in dates: "on January 5" doesn't refer to record 5.
  const isNumbered = createWordMatcher(removeTimePhrases(phrase))
  const isMentionedNumber = (it?: string | null) =>
    it &&
    it.length >= minLength &&
    /\d/.test(it) &&
    !(minLength > 1 && YEAR_PATTERN.test(it)) &&
    isNumbered(it)
  const isMentionedByNumber = ({ id, about = [] }: Entry) =>
    [String(id), ...about].some(isMentionedNumber)
  // "Customers" can be a title, but "customers" is a common word. So a title of one word only
  // matches if the user has written it with the same capitalization.
  const isMentionedByTitle = ({ title }: Entry) =>
    title.length >= 2 * minLength &&
    isSaid(removeExtensionFromMultiWordTitle(title)) &&
    (minLength === 1 || title.includes(' ') || phrase.includes(title))
  const numbered = entries.find(isMentionedByNumber)
  // Use the longest matching title: "Green underlay" is more specific than "Underlay".
  const [longest] = entries
    .filter(isMentionedByTitle)
    .toSorted((a, b) => b.title.length - a.title.length)
  const titled = numbered && isMentionedByTitle(numbered) ? undefined : longest
  return [numbered, titled].filter((it) => it !== undefined)
}

const YEAR_PATTERN = /^202\d$/

/**
 * Returns the words of a phrase that can identify a record: "Harbor" and "Street" for "the Harbor
 * Street job".
 */
const getSignificantWords = (phrase: string) =>
  (phrase.match(/[\p{L}\d]+/gu) ?? []).filter((word) => !FILLERS.has(word.toLowerCase()))
const FILLERS = new Set(
  'a about an and at by for from in is it its job my of on or our project s that the this to with work your'.split(
    ' ',
  ),
)

/**
 * Returns the rows that match all words of a name. If the phrase contains the full title of some of
 * these rows, returns only those.
 */
export function findRowsByName<Row>(
  rows: readonly Row[],
  phrase: string,
  getTitle: (row: Row) => string,
): Row[] {
  const words = getSignificantWords(phrase)
  const fitting = rankByMatch(rows, words, getTitle).flatMap(({ row, score }) =>
    score > 0 && score === words.length ? row : [],
  )
  // Prefer rows whose full title is mentioned: if there is a "Yard", "the yard" doesn't mean "Yard
  // fence".
  const whole = fitting.filter((row) => containsWords(phrase, getTitle(row)))
  return whole.length > 0 ? whole : fitting
}

/** Returns the rows that match at least one word of a name. The best matches come first. */
export const findBySimilarName = <Row>(
  rows: readonly Row[],
  phrase: string,
  getTitle: (row: Row) => string,
): Row[] =>
  rankByMatch(rows, getSignificantWords(phrase), getTitle).flatMap(({ row, score }) =>
    score > 0 ? row : [],
  )

/**
 * Runs `act` with the row if there is only one. Otherwise, asks the user which row is meant. Of
 * rows with the same title, only the first one is used.
 */
export function performOrAskWhichRow<Row>(
  turn: Turn,
  rows: readonly Row[],
  getTitle: (row: Row) => string,
  act: (turn: Turn, row: Row) => Answer,
): Answer | null {
  const titles = rows.map(getTitle)
  const [only, ...others] = rows.filter((row, index) => titles.indexOf(getTitle(row)) === index)
  if (!only) return null
  if (others.length === 0) return act(turn, only)
  const choices = [only, ...others].map((row) => ({
    title: getTitle(row),
    // After the user has chosen, don't ask for a confirmation because of words in the request that
    // had no effect. Only do so for times.
    answer: (nextTurn: Turn) =>
      performOrAskToConfirm(nextTurn, turn.text, removeAllTimePhrases(turn.text), (it) =>
        act(it, row),
      ) ?? act(nextTurn, row),
  }))
  return {
    text: `Which one do you mean?\n\n${choices.map(({ title }) => `- ${title}`).join('\n')}`,
    next: { choices },
  }
}
