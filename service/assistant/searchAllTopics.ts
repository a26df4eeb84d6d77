import { dateFromNow } from '../company/dates.ts'
import type { Answer, Turn } from './answer.ts'
import { isQuestion, type Request } from './request.ts'
import {
  overlapsDateSpan,
  MAX_LISTED,
  formatEntryRow,
  describeEntry,
  getSearchableEntryText,
} from './answerAboutEntries.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import {
  asksForMoneyAmount,
  containsMoneyAmount,
  createWordMatcher,
  findNamesAndQuotedTexts,
  containsWords,
  removeFileExtension,
  getKeywords,
} from './words.ts'

// This file answers questions that can concern the records of several tools, such as "What do we
// know about Milton Bakery?"

interface Found {
  topic: Topic
  entry: Entry
}

const getAvailableTopicsAndEntries = ({ world }: Turn) =>
  TOPICS.filter(({ missing }) => !missing?.(world)).map((topic) => ({
    topic,
    entries: topic.entries(world),
  }))

const createRecordListAnswer = (found: readonly Found[], intro: string, question = ''): Answer => ({
  steps: ['Looking through your records…'],
  text: `${intro}\n\n${found.map(({ entry }) => formatEntryRow(entry, question)).join('\n')}`,
  next: {
    choices: found.map(({ topic, entry }) => ({
      title: entry.title,
      answer: (nextTurn) => describeEntry(nextTurn, topic, entry),
    })),
  },
})

/** Lists records of several tools about the same thing: "What do we know about Milton Bakery?" */
export function answerWithRelatedEntries(turn: Turn, { sentence }: Request): Answer | null {
  if (!isQuestion(sentence)) return null
  const topicsWithEntries = getAvailableTopicsAndEntries(turn)
  const findRelatedRecords = (
    isMatch: (entry: Entry) => boolean,
    getWeight: (entry: Entry) => number,
  ) =>
    topicsWithEntries
      .flatMap(({ topic, entries }) =>
        entries
          .filter(isMatch)
          .slice(0, 2)
          // Rank records higher if they need attention, and the first match of a tool higher than
          // its second.
          .map((entry, index) => ({
            topic,
            entry,
            weight: getWeight(entry) + (entry.needs ? 1 : 0) - index,
          })),
      )
      .toSorted((a, b) => b.weight - a.weight)
      // List a record only once, even if it belongs to two tools, such as a call that is also a
      // request.
      .filter(({ entry }, index, all) => all.findIndex((it) => it.entry.id === entry.id) === index)
      .slice(0, MAX_LISTED)

  // Use the longest title that the question mentions: "Storm watch" rather than "Storm".
  const isSaid = createWordMatcher(sentence)
  const [title] = topicsWithEntries
    .flatMap(({ entries }) => entries.map((entry) => removeFileExtension(entry.title)))
    .filter((it) => it.length > 7 && / |-/.test(it) && isSaid(it))
    .toSorted((one, other) => other.length - one.length)
  for (const name of [...(title ? [title] : []), ...findNamesAndQuotedTexts(sentence)]) {
    const found = findRelatedRecords(
      (entry) => containsWords(getSearchableEntryText(entry), name),
      (entry) =>
        (asksForMoneyAmount(sentence) && containsMoneyAmount(formatEntryRow(entry, sentence))
          ? 2
          : 0) + (containsWords(entry.title, name) ? 1 : 0),
    )
    if (found.length > 0)
      return createRecordListAnswer(found, `Here’s what I know about ${name}:`, sentence)
  }
  // "Did you send it?" refers to the previous answer, not to a record titled "Send …".
  if (/\b(?:its?|them|him|his|her)\b/i.test(sentence)) return null
  // No record was found by name. Only list records that match all words of the question, because
  // one or two shared words could be a coincidence.
  const words = getKeywords(sentence)
  const matches = findRelatedRecords(
    (entry) =>
      words.every(
        createWordMatcher(words.length > 1 ? getSearchableEntryText(entry) : entry.title),
      ),
    ({ title }) => words.filter(createWordMatcher(title)).length,
  )
  return words.length > 0 && matches.length > 0
    ? createRecordListAnswer(matches, 'Here’s what I found:', sentence)
    : null
}

/**
 * Lists at most one record per tool: one that is due today or, if there is none, one that needs
 * attention. Today's records come first.
 */
export function listTodaysAndUrgentRecords(turn: Turn, intro: string): Answer {
  const today = { from: dateFromNow(0), to: dateFromNow(0) }
  const isEntryToday = ({ on }: Entry) => overlapsDateSpan(on, today)
  const found = getAvailableTopicsAndEntries(turn).flatMap(({ topic, entries }) => {
    const entry = entries.find(isEntryToday) ?? entries.find(({ needs }) => needs)
    return entry ? { topic, entry } : []
  })
  const byDay = found.toSorted(
    (a, b) => Number(isEntryToday(b.entry)) - Number(isEntryToday(a.entry)),
  )
  return createRecordListAnswer(byDay.slice(0, MAX_LISTED), intro)
}
