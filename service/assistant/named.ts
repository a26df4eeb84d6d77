import { withoutTimes } from './spans.ts'
import type { Entry } from './topics.ts'
import { wordMatcher, withoutEnding } from './words.ts'

export const nameOf = (title: string) => (title.includes(' ') ? withoutEnding(title) : title)

/**
 * The record that is said by its id, by another number that it has, or by its whole title. Among the
 * records of all tools short ones could mean anything. Two, if number and title disagree.
 */
export function entriesIn(entries: readonly Entry[], said: string, least: number): Entry[] {
  const isSaid = wordMatcher(said)
  // "On January 5" names no record 5.
  const isNumbered = wordMatcher(withoutTimes(said))
  const isNumber = (it?: string | null) =>
    it && it.length >= least && /\d/.test(it) && !(least > 1 && YEAR.test(it)) && isNumbered(it)
  const hasNumber = ({ id, about = [] }: Entry) => [String(id), ...about].some(isNumber)
  // "Customers" is a title, and "customers" any.
  const hasTitle = ({ title }: Entry) =>
    title.length >= 2 * least &&
    isSaid(nameOf(title)) &&
    (least === 1 || title.includes(' ') || said.includes(title))
  const numbered = entries.find(hasNumber)
  // "Green underlay" is more than "Underlay".
  const [longest] = entries.filter(hasTitle).toSorted((a, b) => b.title.length - a.title.length)
  const titled = numbered && hasTitle(numbered) ? undefined : longest
  return [numbered, titled].filter((it) => it !== undefined)
}

const YEAR = /^202\d$/
