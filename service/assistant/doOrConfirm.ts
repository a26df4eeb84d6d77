import { localDateTime } from '../../src/lib/time.ts'
import type { Answer, Turn } from './answer.ts'
import { askYesOrNo } from './next.ts'
import { isQuestion, readRequest } from './request.ts'
import {
  AT_TIME,
  containsMatchingDate,
  NUMBER,
  parseTime,
  findTimes,
  findUnclearTimes,
  removeException,
  removeTimes,
} from './spans.ts'
import { COMMON_WORDS, createWordMatcher } from './words.ts'

/**
 * Performs a request if all of it was understood. `matchedText` contains the words that have
 * selected this action. If other words appear neither in the written records nor in the answer, the
 * assistant asks for a confirmation first. A question never changes anything.
 */
export function doOrConfirm(
  turn: Turn,
  phrase: string,
  matchedText: string,
  act: (turn: Turn) => Answer | null,
): Answer | null {
  const { result: answer, written, undo } = turn.world.attempt(() => act(turn))
  if (!answer || written.length === 0 || answer.next?.yes) return answer
  const { sentence } = readRequest(phrase)
  const mentionedText = [matchedText, answer.text, ...written.map(collectText)].join(' ')
  const isNew = (record: unknown) => !record || written.some(({ after }) => after === record)
  const isChange = !written.every(({ before }) => isNew(before))
  const unusedWords = [
    ...(isChange ? findUnusedWords(sentence, mentionedText) : []),
    ...findUnusedDays(sentence, mentionedText),
  ]
  if (unusedWords.length === 0 && !isQuestion(sentence)) return answer
  undo()
  const unknown = unusedWords.length > 0 ? ` That leaves out “${unusedWords.join(' ')}”.` : ''
  return askYesOrNo(
    { text: `Here’s what I understood: ${answer.text}${unknown}` },
    'Should I do just that?',
    (nextTurn) => act({ ...nextTurn, text: turn.text, files: turn.files }) ?? answer,
  )
}

/**
 * The words that weren't understood, if they have at least three letters. The first word is
 * skipped, because it is a verb that the pattern has matched.
 */
function findUnusedWords(sentence: string, known: string): string[] {
  const isKnown = createWordMatcher(`${known} ${FILLERS}`)
  const words = removeTimes(sentence.replace(/^\S+/, '')).match(WORDS) ?? []
  return words.filter((word) => !word.split(' ').every(isKnown))
}

/** "Two weeks" counts as one word. */
const WORDS = new RegExp(`(?<![\\p{L}\\d])${NUMBER} \\p{L}{3,}|[\\p{L}\\d]{3,}`, 'giu')

/** Words that can be ignored. A visit can also be called a meeting or an appointment. */
const FILLERS = `${[...COMMON_WORDS].join(' ')} a an and are but can for has its let now our out put the too was yes you appointment meeting site`

/**
 * The times that weren't understood. "Every first Monday" only needs a record that repeats, because
 * it can start on another day. If a sentence contains several hours, such as "at 3" and "at 4",
 * each must appear in the result.
 */
function findUnusedDays(sentence: string, known: string): string[] {
  const times = findTimes(removeException(sentence))
  const hours = times.filter((time) => AT_TIME.test(time) && parseTime(time))
  const isForgotten = (time: string) =>
    hours.length > 1 && hours.includes(time) && !known.includes(` ${parseTime(time)}`)
  return [
    ...times.filter((time) =>
      /\b(?:every|each)\b/i.test(time)
        ? !REPEAT_WORDS.test(known)
        : !containsMatchingDate(known, time) || isForgotten(time),
    ),
    ...findUnclearTimes(sentence),
  ].filter((time) => !createWordMatcher(known)(time))
}

/** Words for something that repeats. */
const REPEAT_WORDS = /\b(?:every|(?:bi)?weekly|daily|monthly|yearly|days|weeks|months|years)\b/i

/**
 * All text of a record, with local dates and times. Timestamps only count as dates, because no
 * request is about their time.
 */
function collectText(value: unknown): string {
  if (typeof value === 'object' && value !== null)
    return Object.values(value).map(collectText).join(' ')
  const moment = typeof value === 'string' && /^\d{4}-\d\d-\d\dT/.test(value) && new Date(value)
  if (!moment) return String(value)
  const isStamp = moment.getTime() % 60_000 > 0
  const [day, hour] = localDateTime(moment).split('T')
  return `${day} ${isStamp ? '' : hour} ${String(value)}`
}
