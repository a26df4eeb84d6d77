import type { Answer, Turn } from './answer.ts'
import { doOrConfirm } from './doOrConfirm.ts'
import { withoutAnyTimes, withoutTimes } from './spans.ts'
import type { Entry } from './topics.ts'
import { byFit, mentions, wordMatcher, withoutEnding } from './words.ts'

export const nameOf = (title: string) => (title.includes(' ') ? withoutEnding(title) : title)

/**
 * Finds the record that is mentioned by its id, by another number, or by its full title. `least`
 * excludes short numbers and titles, which are ambiguous among the records of all tools. Returns
 * two records if the number and the title belong to different ones.
 */
export function entriesIn(entries: readonly Entry[], said: string, least: number): Entry[] {
  const isSaid = wordMatcher(said)
  // "On January 5" doesn't refer to record 5.
  const isNumbered = wordMatcher(withoutTimes(said))
  const isNumber = (it?: string | null) =>
    it && it.length >= least && /\d/.test(it) && !(least > 1 && YEAR.test(it)) && isNumbered(it)
  const hasNumber = ({ id, about = [] }: Entry) => [String(id), ...about].some(isNumber)
  // "Customers" can be a title, but "customers" is a common word.
  const hasTitle = ({ title }: Entry) =>
    title.length >= 2 * least &&
    isSaid(nameOf(title)) &&
    (least === 1 || title.includes(' ') || said.includes(title))
  const numbered = entries.find(hasNumber)
  // "Green underlay" is more specific than "Underlay".
  const [longest] = entries.filter(hasTitle).toSorted((a, b) => b.title.length - a.title.length)
  const titled = numbered && hasTitle(numbered) ? undefined : longest
  return [numbered, titled].filter((it) => it !== undefined)
}

const YEAR = /^202\d$/

/** The words that identify a record. In "the Harbor Street job", there are two. */
const namingWords = (said: string) =>
  (said.match(/[\p{L}\d]+/gu) ?? []).filter((word) => !FILLERS.has(word.toLowerCase()))
const FILLERS = new Set(
  'a about an and at by for from in is it its job my of on or our project s that the this to with work your'.split(
    ' ',
  ),
)

/**
 * Returns the rows that contain all words of a name. If the full title of some of them is
 * mentioned, returns only those.
 */
export function calledSo<Row>(
  rows: readonly Row[],
  said: string,
  titleOf: (row: Row) => string,
): Row[] {
  const words = namingWords(said)
  const fitting = byFit(rows, words, titleOf).flatMap(({ row, score }) =>
    score > 0 && score === words.length ? row : [],
  )
  // If there is a "Yard", "the yard" doesn't mean "Yard fence".
  const whole = fitting.filter((row) => mentions(said, titleOf(row)))
  return whole.length > 0 ? whole : fitting
}

/** Returns the rows that contain any word of a name. The best matches come first. */
export const calledLike = <Row>(
  rows: readonly Row[],
  said: string,
  titleOf: (row: Row) => string,
): Row[] =>
  byFit(rows, namingWords(said), titleOf).flatMap(({ row, score }) => (score > 0 ? row : []))

/**
 * Continues with the only row, or asks which one is meant. Of rows with the same title, only the
 * first one is used.
 */
export function withOne<Row>(
  turn: Turn,
  rows: readonly Row[],
  titleOf: (row: Row) => string,
  act: (turn: Turn, row: Row) => Answer,
): Answer | null {
  const titles = rows.map(titleOf)
  const [only, ...others] = rows.filter((row, index) => titles.indexOf(titleOf(row)) === index)
  if (!only) return null
  if (others.length === 0) return act(turn, only)
  const choices = [only, ...others].map((row) => ({
    title: titleOf(row),
    // Once the user has chosen, all words of the request count as understood, except for times.
    tell: (later: Turn) =>
      doOrConfirm(later, turn.text, withoutAnyTimes(turn.text), (it) => act(it, row)) ??
      act(later, row),
  }))
  return {
    text: `Which one do you mean?\n\n${choices.map(({ title }) => `- ${title}`).join('\n')}`,
    next: { choices },
  }
}
