import { formatLocalIsoDateTime } from '../../src/lib/time.ts'
import type { Answer, Turn } from './answer.ts'
import { addYesNoQuestion } from './next.ts'
import { isQuestion, parseUserRequest } from './request.ts'
import {
  AT_TIME,
  containsMatchingDate,
  NUMBER,
  parseTimeOfDay,
  findTimePhrases,
  findUnclearTimes,
  removeDateException,
  removeTimePhrases,
} from './spans.ts'
import { COMMON_WORDS, createWordMatcher } from './words.ts'

/**
 * Performs a request. If the user has only asked a question, or if some words of the request had no
 * effect, undoes the changes and asks for a confirmation first. Words had an effect if they appear
 * in `matchedText` (the words that selected this action), in the changed records or in the answer.
 */
export function performOrAskToConfirm(
  turn: Turn,
  phrase: string,
  matchedText: string,
  act: (turn: Turn) => Answer | null,
): Answer | null {
  const { result: answer, written, undo } = turn.world.runTransaction(() => act(turn))
  if (!answer || written.length === 0 || answer.next?.yes) return answer
  const { sentence } = parseUserRequest(phrase)
  const mentionedText = [
    matchedText,
    answer.text,
    ...written.map(getRecordTextWithLocalDates),
  ].join(' ')
  const isNew = (record: unknown) => !record || written.some(({ after }) => after === record)
  const isChange = !written.every(({ before }) => isNew(before))
  const unusedWords = [
    ...(isChange ? findUnhandledWords(sentence, mentionedText) : []),
    ...findUnhandledDaysAndTimes(sentence, mentionedText),
  ]
  if (unusedWords.length === 0 && !isQuestion(sentence)) return answer
  undo()
  const unknown = unusedWords.length > 0 ? ` I didn’t understand “${unusedWords.join(' ')}”.` : ''
  return addYesNoQuestion(
    { text: `Here’s what I understood: ${answer.text}${unknown}` },
    'Should I go ahead?',
    (nextTurn) => act({ ...nextTurn, text: turn.text, files: turn.files }) ?? answer,
  )
}

/**
 * Returns the words of a request that have at least three letters and don't appear in
 * `mentionedText`. Skips times, filler words and the first word, which is the verb that selected
 * the action.
 */
function findUnhandledWords(sentence: string, mentionedText: string): string[] {
  const isKnown = createWordMatcher(`${mentionedText} ${FILLERS}`)
  const words = removeTimePhrases(sentence.replace(/^\S+/, '')).match(WORDS) ?? []
  return words.filter((word) => !word.split(' ').every(isKnown))
}

/** Matches single words. A number and its unit, such as "two weeks", count as one word. */
const WORDS = new RegExp(`(?<![\\p{L}\\d])${NUMBER} \\p{L}{3,}|[\\p{L}\\d]{3,}`, 'giu')

/**
 * Words of a request that don't have to appear in the result. If other words are missing there, the
 * assistant asks for a confirmation. "Appointment" and "meeting" are included, because the record
 * may be called a visit instead.
 */
const FILLERS = `${[...COMMON_WORDS].join(' ')} a an and are but can for has its let now our out put the too was yes you appointment meeting site`

/**
 * Returns the days and times of a request that the result doesn't mention. For "every first
 * Monday", the result only has to repeat, because it can start on another day. If a request has
 * several times, such as "at 3" and "at 4", the result has to mention each of them.
 */
function findUnhandledDaysAndTimes(sentence: string, mentionedText: string): string[] {
  const times = findTimePhrases(removeDateException(sentence))
  const hours = times.filter((time) => AT_TIME.test(time) && parseTimeOfDay(time))
  const isUnmentionedHour = (time: string) =>
    hours.length > 1 && hours.includes(time) && !mentionedText.includes(` ${parseTimeOfDay(time)}`)
  return [
    ...times.filter((time) =>
      /\b(?:every|each)\b/i.test(time)
        ? !REPEAT_WORDS.test(mentionedText)
        : !containsMatchingDate(mentionedText, time) || isUnmentionedHour(time),
    ),
    ...findUnclearTimes(sentence),
  ].filter((time) => !createWordMatcher(mentionedText)(time))
}

/** Matches words that ask for something repeating, such as "every" or "weekly". */
const REPEAT_WORDS = /\b(?:every|(?:bi)?weekly|daily|monthly|yearly|days|weeks|months|years)\b/i

/**
 * Returns all text of a record, and adds the local date and time to each timestamp. If a timestamp
 * has seconds, only the local date is added: it records when something was changed, and no request
 * is about that time.
 */
function getRecordTextWithLocalDates(value: unknown): string {
  if (typeof value === 'object' && value !== null)
    return Object.values(value).map(getRecordTextWithLocalDates).join(' ')
  const moment = typeof value === 'string' && /^\d{4}-\d\d-\d\dT/.test(value) && new Date(value)
  if (!moment) return String(value)
  const isStamp = moment.getTime() % 60_000 > 0
  const [day, hour] = formatLocalIsoDateTime(moment).split('T')
  return `${day} ${isStamp ? '' : hour} ${String(value)}`
}
