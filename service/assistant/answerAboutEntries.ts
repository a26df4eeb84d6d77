import { formatMoney, sumMoney } from '../../src/lib/money.ts'
import { formatDay, localDate, parseServiceTime } from '../../src/lib/time.ts'
import type { Answer, Turn } from './answer.ts'
import { dateFromNow } from '../company/dates.ts'
import { createOpenPanelEvent } from './events.ts'
import { findEntries } from './findByName.ts'
import { askYesOrNo, type Next } from './next.ts'
import { isQuestion, readRequest, type Request } from './request.ts'
import { parseDateRangeOrAge, parsePastDays, removeTimes, type Span } from './spans.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import { doOrConfirm } from './doOrConfirm.ts'
import {
  rankByMatch,
  createWordMatcher,
  findNames,
  mentions,
  findBestSentence,
  getKeywords,
} from './words.ts'

/** Maximum number of records in an answer. */
export const MAX_LISTED = 6

/** Describes a single record: its details, why it needs attention, and the next step. */
export function describeEntry(turn: Turn, topic: Topic, entry: Entry): Answer {
  const event =
    wantsPanel(turn) &&
    (topic.opens?.(turn, entry) ?? (topic.panel && createOpenPanelEvent(turn, topic.panel)))
  const state = formatState(entry)
  const [, step] = STEP.exec(entry.next ?? '') ?? []
  const parts = [
    `${formatName(entry)}${state && ` (${state})`}`,
    entry.needs,
    formatFacts(entry).join('\n'),
    getBeginning(entry.text ?? ''),
    entry.next,
    topic.asOf?.(turn.world),
  ]
  return {
    steps: [`Looking at your ${topic.called}…`],
    text: parts.filter(Boolean).join('\n\n'),
    ...(event && { events: [event] }),
    next: { ...createFollowUp(topic, entry), ...(step && { step }) },
  }
}

/** Panels only open on request, because they cover the answer on a phone. */
const wantsPanel = ({ text }: Turn) =>
  /(?:^|[,.:;] |\b(?:and|please|you|quorvin) )(?:open|show|go to)\b/i.test(text)

/** Steps that only show a preview until the user confirms them. */
const STEP = /“((?:draft|write|approve|refund|adjust) [^”]+)”/

/** Says that the assistant can't perform a command, and describes the record instead. */
export function explainCannotDo(turn: Turn, topic: Topic, entry?: Entry): Answer {
  const known = entry && describeEntry(turn, topic, entry)
  const { panel } = topic
  const way = panel ? ' Say “open it” to see if you can do it in the panel.' : ''
  const open = (nextTurn: Turn, sentence: string): Answer =>
    /^(?:open|show|go to)\b/i.test(sentence)
      ? { text: 'Here you are.', ...(panel && { events: [createOpenPanelEvent(nextTurn, panel)] }) }
      : { text: `I can’t do that from here.${way}`, next: { again: open } }
  return {
    text: [`I can’t do that from here.${way}`, known?.text].filter(Boolean).join('\n\n'),
    next: known?.next ?? { again: open },
  }
}

/** Lists the records that match a question. The most important ones come first. */
export function listEntries(turn: Turn, topic: Topic, request: Request): Answer {
  const { entries, wanted, missed, isDated } = filterEntries(
    topic,
    topic.entries(turn.world),
    request,
  )
  const [only, ...others] = entries
  if (only && others.length === 0 && !missed) return describeEntry(turn, topic, only)
  const description = [...wanted, topic.called].join(' ')
  const found =
    entries.length === 0
      ? `There are no ${description}${request.span ? ' in that time' : ''}.`
      : `${getListIntro(description, entries.length, missed)}\n\n${formatRows(entries, request)}${formatTotal(entries)}`
  return {
    steps: [`Looking at your ${topic.called}…`],
    text: [found, request.span && !isDated && NO_DATES_MESSAGE, topic.asOf?.(turn.world)]
      .filter(Boolean)
      .join('\n\n'),
    ...(topic.panel && wantsPanel(turn) && { events: [createOpenPanelEvent(turn, topic.panel)] }),
    next: createChoices(entries.slice(0, MAX_LISTED), (nextTurn, entry) =>
      describeEntry(nextTurn, topic, entry),
    ),
  }
}

const NO_DATES_MESSAGE = 'I don’t know which days they’re from.'

function getListIntro(description: string, count: number, unknownName?: string): string {
  if (unknownName)
    return `I can’t find anything about “${unknownName}” there. These are your ${description}:`
  return `There are ${count} ${description}${count > MAX_LISTED ? '. First come' : ''}:`
}

/** Adds up the amounts of several records. Returns a total for each currency. */
function formatTotal(entries: readonly Entry[]): string {
  const sums = entries.flatMap(({ money }) => money ?? [])
  if (sums.length < 2) return ''
  const currencies = [...new Set(sums.map(({ currency }) => currency ?? 'USD'))]
  const totals = currencies.map((currency) => {
    const amounts = sums.filter((it) => (it.currency ?? 'USD') === currency)
    return formatMoney(sumMoney(amounts.map(({ amount }) => amount)), { currency })
  })
  return `\n\nTotal: **${totals.join('** and **')}**.`
}

/** Performs an action on a record. Afterwards, "it" refers to this record. */
export function performAction(
  turn: Turn,
  topic: Topic,
  entry: Entry,
  request: Request,
  understoodText = '',
): Answer | null {
  for (const act of findActions(topic, request)) {
    const used = [
      act.pattern.exec(request.sentence)?.[0],
      getEntryText(entry),
      topic.called,
      understoodText,
    ].join(' ')
    const done = doOrConfirm(turn, request.sentence, used, (it) => act.answer(it, entry, request))
    if (done) return { ...done, next: { ...createFollowUp(topic, entry), ...done.next } }
  }
  return null
}

export const canDo = (topic: Topic, request: Request) => findActions(topic, request).length > 0

/**
 * Finds the actions that a request asks for. "Is it done?" doesn't ask for something to be
 * completed.
 */
const findActions = ({ acts = [] }: Topic, { sentence, wish }: Request) =>
  acts.filter(({ pattern, tells }) => pattern.test(tells ? sentence : wish))

const createFollowUp = (topic: Topic, entry: Entry): Next => ({
  it: entry.title,
  called: topic.called,
  told(turn, sentence) {
    const request = readRequest(sentence)
    const [named = entry] = findEntries(topic.entries(turn.world), sentence, 1)
    if (named.id !== entry.id) return null
    return refersToEntry(topic, entry, request) ? performAction(turn, topic, entry, request) : null
  },
  again(turn, sentence) {
    const now = topic.entries(turn.world).find(({ id }) => id === entry.id)
    if (!now) return { text: `“${entry.title}” no longer exists.` }
    if (isQuestion(sentence) || /^(?:open|show|read)\b/i.test(sentence))
      return describeEntry(turn, topic, now)
    return explainCannotDo(turn, topic, now)
  },
})

/** Makes "it" refer to the record that an answer has created or changed. */
export function rememberCreated({ world }: Turn, answer: Answer): Answer {
  const made = Number(answer.events?.find((event) => event['resource_id'])?.['resource_id'])
  if (!made || answer.next?.told) return answer
  for (const topic of TOPICS.filter(({ missing }) => !missing?.(world))) {
    const entry = topic
      .entries(world)
      .find(({ id, about = [] }) => id === made || about.includes(String(made)))
    if (entry) return { ...answer, next: { ...createFollowUp(topic, entry), ...answer.next } }
  }
  return answer
}

/**
 * Returns whether a request refers to the previous record. "Draft a reminder" does, but "draft a
 * reminder to Dana" may refer to another one.
 */
function refersToEntry(topic: Topic, entry: Entry, request: Request): boolean {
  const { sentence } = request
  if (/^remind me\b|#\d|\ball\b/i.test(sentence)) return false
  if (PRONOUN_PATTERN.test(sentence)) return true
  const heard = findActions(topic, request).map(({ pattern }) => pattern.exec(sentence)?.[0])
  const names = createWordMatcher(
    [getEntryText(entry), topic.called, ...(topic.states ?? [])].join(' '),
  )
  const known = createWordMatcher([getEntryText(entry), topic.called, ...heard].join(' '))
  const subject = removeTimes(
    sentence.replace(/(?::|\bthat (?=(?:i|we|you|they|it|the|our) )).*/i, '').replace(/^\S+/, ''),
  )
  return getKeywords(subject).every(known) && findNames(subject).every(names)
}

/**
 * Pronouns for the previous record. "This reminder" isn't included, because it names the kind of
 * record.
 */
const PRONOUN_PATTERN =
  /\b(?:it|its|them)\b|\b(?:this|that)(?= (?:as|by|for|from|in|into|now|off|on|to|until|up|with)\b|$)/i

/** Performs the action on the only matching record, or asks the user to choose one. */
export function performActionOnMatch(turn: Turn, topic: Topic, request: Request): Answer {
  // In "mark it as ordered" and "move it to Friday", the last words are the new value. They don't
  // help to find the record, but the recipient of a new letter does.
  const sentence = request.newThing
    ? request.sentence
    : request.sentence.replace(/ (?:as|to) “?[\p{L} ]+”?(?: for .+)?$/u, '')
  const all = topic.entries(turn.world)
  const { entries, wanted, words, missed } = filterEntries(topic, all, {
    ...request,
    sentence,
    span: parseDateRangeOrAge(sentence),
  })
  const [only, ...others] = entries
  if (!only) return { text: `There are no ${[...wanted, topic.called].join(' ')} for that.` }
  // An unknown name may refer to another record, so ask the user. Before a change, ask for any
  // unknown word.
  const about = [getEntryText(only), only.is?.join(' '), topic.called].join(' ')
  const isVerb = (word: string) =>
    sentence.toLowerCase().startsWith(word) || topic.acts?.some(({ pattern }) => pattern.test(word))
  const mentionedWords = request.isCommand
    ? words.filter((word) => !isVerb(word))
    : findNames(sentence)
  const isMeant = others.length === 0 && !missed && mentionedWords.every(createWordMatcher(about))
  const done = isMeant && performAction(turn, topic, only, request)
  return done || askWhichEntry(topic, entries, request)
}

export function askWhichEntry(topic: Topic, entries: readonly Entry[], request: Request): Answer {
  // Once the user has chosen, all words of the request count as understood.
  const understoodText = getKeywords(request.sentence).join(' ')
  const act = (nextTurn: Turn, entry: Entry) =>
    performAction(nextTurn, topic, entry, request, understoodText) ??
    describeEntry(nextTurn, topic, entry)
  const rows = formatRows(entries, request)
  const next = createChoices(entries.slice(0, MAX_LISTED), act)
  const [only, ...others] = entries
  return only && others.length === 0
    ? askYesOrNo({ text: rows, next }, 'Do you mean this one?', (nextTurn) => act(nextTurn, only))
    : { text: `Which one do you mean?\n\n${rows}`, next }
}

export const createChoices = (
  entries: readonly Entry[],
  answer: (turn: Turn, entry: Entry) => Answer,
): Next => ({
  choices: entries.map((entry) => ({ title: entry.title, tell: (turn) => answer(turn, entry) })),
})

/** Returns as many complete paragraphs as fit into an answer. */
function getBeginning(text: string): string {
  const [first = '', ...others] = text.split('\n\n')
  return others.reduce(
    (all, next) => (all.length + next.length < 700 ? `${all}\n\n${next}` : all),
    first,
  )
}

function formatName({ title, link }: Entry): string {
  const name = title.replace(/\.$/, '')
  return link ? `[${name}](${link})` : `**${name}**`
}

const formatState = ({ is = [], on, changed }: Entry) =>
  [is.find(Boolean), formatDay(on ?? changed, { year: false })].filter(Boolean).join(', ')

const formatFacts = ({ facts = {} }: Entry): string[] =>
  Object.entries(facts).flatMap(([name, value]) => (value ? `- ${name}: ${value}` : []))

const formatRows = (entries: readonly Entry[], { sentence }: Request) =>
  entries
    .slice(0, MAX_LISTED)
    .map((entry) => formatRow(entry, sentence))
    .join('\n')

/**
 * Formats one line of a list. It ends with the reason why the record needs attention, or with the
 * sentence of its text that fits the question best.
 */
export function formatRow(entry: Entry, question: string): string {
  const facts = Object.values(entry.facts ?? {}).slice(0, 3)
  const known = [formatState(entry), ...facts].filter(Boolean).join(', ')
  const reason = entry.needs ?? findBestSentence(entry.text ?? '', question)
  const told = [known.replace(/\.$/, ''), reason].filter(Boolean).join('. ')
  return `- ${formatName(entry)}${told && `: ${told}`}`
}

/**
 * Filters records by state, service and day. Returns those that share the most words with the
 * question.
 */
export function filterEntries(topic: Topic, all: readonly Entry[], request: Request) {
  const { sentence, isAboutNews } = request
  const { states = [], from = [], pattern } = topic
  // "Waits" means the state "waiting".
  const isMentioned = createWordMatcher(sentence.replace(/\bwaits?\b/i, 'waiting'))
  const wanted = [...states, ...(topic.isOutside ? [] : from)].filter(isMentioned)
  const isDated = all.length === 0 || all.some(({ on, changed }) => on ?? changed)
  // If all records are in the past, "on Monday" means last Monday.
  const today = dateFromNow(0)
  const isOver = all.every(({ on, changed }) => (on ?? changed ?? '').slice(0, 10) <= today)
  const span =
    isOver && request.span && request.span.from > today ? parsePastDays(sentence) : request.span
  // Example: "Which contacts have no email address?"
  const [, missingField = ''] =
    /\b(?:have no|has no|without)(?: an?| any)? (\p{L}+)/iu.exec(sentence) ?? []
  const isLacking = ({ facts = {} }: Entry) =>
    Object.entries(facts).every(([name, value]) => !value || !mentions(name, missingField))
  const isWanted = (entry: Entry) => isIn(entry) && (!missingField || isLacking(entry))
  const isIn = ({ is = [], on, until, changed }: Entry) =>
    wanted.every((word) => is.some((it) => it && it.toLowerCase() === word.toLowerCase())) &&
    (!span ||
      !isDated ||
      isWithin((isAboutNews && changed) || (on ?? changed), span, isAboutNews ? null : until))

  const heard = pattern.exec(sentence)?.[0] ?? ''
  const isKnown = (word: string) =>
    pattern.test(word) ||
    [heard, ...wanted].some((it) => mentions(it, word)) ||
    from.some((it) => mentions(word, it) || mentions(it, word))
  const names = findNames(sentence).filter((name) => !isKnown(name))
  const words = [...getKeywords(sentence).filter((word) => !isKnown(word)), ...names]
  const scored = rankByMatch(all.filter(isWanted), words, getEntryText)
  const best = scored[0]?.score ?? 0
  const bestMatches = scored.filter(({ score }) => score === best).map(({ row }) => row)
  const entriesNeedingAttention = /\battention\b|\bshould i check\b/i.test(sentence)
    ? bestMatches.filter(({ needs }) => needs)
    : []
  const found = entriesNeedingAttention.length > 0 ? entriesNeedingAttention : bestMatches
  return {
    wanted,
    words,
    isDated,
    entries: isAboutNews ? found.toSorted(compareNewestFirst) : found,
    missed: best > 0 ? undefined : names[0],
  }
}

const compareNewestFirst = (one: Entry, other: Entry) =>
  (other.changed ?? '').localeCompare(one.changed ?? '')

/**
 * Returns whether a record is within a span. A record of several days only has to overlap with it.
 */
export function isWithin(
  time: string | null | undefined,
  { from, to }: Span,
  until?: string | null,
): boolean {
  const date = parseServiceTime(time)
  const day = date && localDate(date)
  return day !== null && (until ?? day) >= from && day <= to
}

/** All text of a record that a question can match. */
export const getEntryText = ({ title, about = [], facts = {}, text }: Entry) =>
  [title, ...about, ...Object.values(facts), text].join(' ')
