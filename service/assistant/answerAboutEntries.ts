import { formatMoney, sumMoney } from '../../src/lib/money.ts'
import { formatDate, formatLocalIsoDate, parseTimeFromService } from '../../src/lib/time.ts'
import type { Answer, Turn } from './answer.ts'
import { dateFromNow } from '../company/dates.ts'
import { createOpenPanelEvent } from './events.ts'
import { findMentionedEntries } from './findRowsByName.ts'
import { addYesNoQuestion, type FollowUpContext } from './next.ts'
import { isQuestion, parseUserRequest, type Request } from './request.ts'
import { parseDateRangeOrAge, parsePastDateRange, removeTimePhrases, type Span } from './spans.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import { performOrAskToConfirm } from './performOrAskToConfirm.ts'
import {
  rankByMatch,
  createWordMatcher,
  findNamesAndQuotedTexts,
  containsWords,
  findMostRelevantSentence,
  getKeywords,
} from './words.ts'

/** Maximum number of records in an answer. */
export const MAX_LISTED = 6

/** Describes a single record: its details, why it needs attention, and the next step. */
export function describeEntry(turn: Turn, topic: Topic, entry: Entry): Answer {
  const event =
    asksToOpenPanel(turn) &&
    (topic.opens?.(turn, entry) ?? (topic.panel && createOpenPanelEvent(turn, topic.panel)))
  const state = formatStateAndDay(entry)
  const [, step] = STEP.exec(entry.next ?? '') ?? []
  const parts = [
    `${formatEntryTitleAsMarkdown(entry)}${state && ` (${state})`}`,
    entry.needs,
    formatEntryFacts(entry).join('\n'),
    getParagraphsWithinLengthLimit(entry.text ?? ''),
    entry.next,
    topic.asOf?.(turn.world),
  ]
  return {
    steps: [`Looking at your ${topic.called}…`],
    text: parts.filter(Boolean).join('\n\n'),
    ...(event && { events: [event] }),
    next: { ...createEntryFollowUpContext(topic, entry), ...(step && { step }) },
  }
}

/**
 * Returns whether the user has asked to open something. Without such a request, no panel opens,
 * because it would cover the answer on a phone.
 */
const asksToOpenPanel = ({ text }: Turn) =>
  /(?:^|[,.:;] |\b(?:and|please|you|quorvin) )(?:open|show|go to)\b/i.test(text)

/**
 * Matches suggested next steps that the assistant can start, such as “draft a reminder”. These
 * steps only show a preview until the user confirms them.
 */
const STEP = /“((?:draft|write|approve|refund|adjust) [^”]+)”/

/** Says that the assistant can't perform a command, and describes the record instead. */
export function explainUnsupportedCommand(turn: Turn, topic: Topic, entry?: Entry): Answer {
  const entryAnswer = entry && describeEntry(turn, topic, entry)
  const { panel } = topic
  const way = panel ? ' Say “open it” to try it in the panel.' : ''
  const openPanelOrRefuse = (nextTurn: Turn, sentence: string): Answer =>
    /^(?:open|show|go to)\b/i.test(sentence)
      ? { text: 'Here you are.', ...(panel && { events: [createOpenPanelEvent(nextTurn, panel)] }) }
      : { text: `I can’t do that from here.${way}`, next: { describeRecord: openPanelOrRefuse } }
  return {
    text: [`I can’t do that from here.${way}`, entryAnswer?.text].filter(Boolean).join('\n\n'),
    next: entryAnswer?.next ?? { describeRecord: openPanelOrRefuse },
  }
}

/** Lists the records that match a question. The most important ones come first. */
export function answerWithEntryList(turn: Turn, topic: Topic, request: Request): Answer {
  const { entries, mentionedStates, missed, isDated } = findEntriesMatchingRequest(
    topic,
    topic.entries(turn.world),
    request,
  )
  const [only, ...others] = entries
  if (only && others.length === 0 && !missed) return describeEntry(turn, topic, only)
  const description = [...mentionedStates, topic.called].join(' ')
  const found =
    entries.length === 0
      ? `There are no ${description}${request.span ? ' for that time' : ''}.`
      : `${getEntryListIntro(description, entries.length, missed)}\n\n${formatEntryRows(entries, request)}${formatTotalsByCurrency(entries)}`
  return {
    steps: [`Looking at your ${topic.called}…`],
    text: [found, request.span && !isDated && NO_DATES_MESSAGE, topic.asOf?.(turn.world)]
      .filter(Boolean)
      .join('\n\n'),
    ...(topic.panel &&
      asksToOpenPanel(turn) && { events: [createOpenPanelEvent(turn, topic.panel)] }),
    next: toEntryChoices(entries.slice(0, MAX_LISTED), (nextTurn, entry) =>
      describeEntry(nextTurn, topic, entry),
    ),
  }
}

const NO_DATES_MESSAGE = 'These don’t have dates, so I couldn’t filter them by time.'

function getEntryListIntro(description: string, count: number, unknownName?: string): string {
  if (unknownName)
    return `I couldn’t find anything about “${unknownName}” there. Here are your ${description}:`
  return `There are ${count} ${description}${count > MAX_LISTED ? `. Here are the first ${MAX_LISTED}` : ''}:`
}

/** Adds up the amounts of several records. Returns a total for each currency. */
function formatTotalsByCurrency(entries: readonly Entry[]): string {
  const sums = entries.flatMap(({ money }) => money ?? [])
  if (sums.length < 2) return ''
  const currencies = [...new Set(sums.map(({ currency }) => currency ?? 'USD'))]
  const totals = currencies.map((currency) => {
    const amounts = sums.filter((it) => (it.currency ?? 'USD') === currency)
    return formatMoney(sumMoney(amounts.map(({ amount }) => amount)), { currency })
  })
  return `\n\nTotal: **${totals.join('** and **')}**.`
}

/**
 * Performs the requested action on a record, or returns null if the record doesn't support it. In
 * the next message, "it" refers to this record.
 */
export function performRequestedAction(
  turn: Turn,
  topic: Topic,
  entry: Entry,
  request: Request,
  understoodText = '',
): Answer | null {
  for (const act of findRequestedActions(topic, request)) {
    const used = [
      act.pattern.exec(request.sentence)?.[0],
      getSearchableEntryText(entry),
      topic.called,
      understoodText,
    ].join(' ')
    const done = performOrAskToConfirm(turn, request.sentence, used, (it) =>
      act.answer(it, entry, request),
    )
    if (done)
      return { ...done, next: { ...createEntryFollowUpContext(topic, entry), ...done.next } }
  }
  return null
}

export const canPerformRequest = (topic: Topic, request: Request) =>
  findRequestedActions(topic, request).length > 0

/**
 * Returns the actions that a request asks for. Questions don't trigger changes: "Is it done?"
 * doesn't complete anything.
 */
const findRequestedActions = ({ acts = [] }: Topic, { sentence, wish }: Request) =>
  acts.filter(({ pattern, isReadOnly: tells }) => pattern.test(tells ? sentence : wish))

const createEntryFollowUpContext = (topic: Topic, entry: Entry): FollowUpContext => ({
  it: entry.title,
  called: topic.called,
  handleCommand(turn, sentence) {
    const request = parseUserRequest(sentence)
    const [named = entry] = findMentionedEntries(topic.entries(turn.world), sentence, 1)
    if (named.id !== entry.id) return null
    return refersToEntry(topic, entry, request)
      ? performRequestedAction(turn, topic, entry, request)
      : null
  },
  describeRecord(turn, sentence) {
    const now = topic.entries(turn.world).find(({ id }) => id === entry.id)
    if (!now) return { text: `“${entry.title}” no longer exists.` }
    if (isQuestion(sentence) || /^(?:open|show|read)\b/i.test(sentence))
      return describeEntry(turn, topic, now)
    return explainUnsupportedCommand(turn, topic, now)
  },
})

/**
 * Adds the record that an answer has created or changed to its follow-up context, so that "it" in
 * the next message refers to this record.
 */
export function attachFollowUpForChangedRecord({ world }: Turn, answer: Answer): Answer {
  const made = Number(answer.events?.find((event) => event['resource_id'])?.['resource_id'])
  if (!made || answer.next?.handleCommand) return answer
  for (const topic of TOPICS.filter(({ missing }) => !missing?.(world))) {
    const entry = topic
      .entries(world)
      .find(({ id, about = [] }) => id === made || about.includes(String(made)))
    if (entry)
      return {
        ...answer,
        next: { ...createEntryFollowUpContext(topic, entry), ...answer.next },
      }
  }
  return answer
}

/**
 * Returns whether a request refers to the record of the previous answer. "Draft a reminder" does,
 * but "draft a reminder to Dana" may refer to another record.
 */
function refersToEntry(topic: Topic, entry: Entry, request: Request): boolean {
  const { sentence } = request
  if (/^remind me\b|#\d|\ball\b/i.test(sentence)) return false
  if (PRONOUN_PATTERN.test(sentence)) return true
  const heard = findRequestedActions(topic, request).map(
    ({ pattern }) => pattern.exec(sentence)?.[0],
  )
  const names = createWordMatcher(
    [getSearchableEntryText(entry), topic.called, ...(topic.states ?? [])].join(' '),
  )
  const isAboutEntry = createWordMatcher(
    [getSearchableEntryText(entry), topic.called, ...heard].join(' '),
  )
  const subject = removeTimePhrases(
    sentence.replace(/(?::|\bthat (?=(?:i|we|you|they|it|the|our) )).*/i, '').replace(/^\S+/, ''),
  )
  return getKeywords(subject).every(isAboutEntry) && findNamesAndQuotedTexts(subject).every(names)
}

/**
 * Matches pronouns that refer to the record of the previous answer, such as "it". Doesn't match
 * "this reminder", because it names the kind of record.
 */
const PRONOUN_PATTERN =
  /\b(?:it|its|them)\b|\b(?:this|that)(?= (?:as|by|for|from|in|into|now|off|on|to|until|up|with)\b|$)/i

/**
 * Performs the requested action if only one record matches. If several match, asks the user to
 * choose one.
 */
export function performActionOnMatchingEntry(turn: Turn, topic: Topic, request: Request): Answer {
  // Ignore the new value in "mark it as ordered" or "move it to Friday" when searching for the
  // record. In a request for a new letter, keep the recipient, because it helps to find the record.
  const sentence = request.newThing
    ? request.sentence
    : request.sentence.replace(/ (?:as|to) “?[\p{L} ]+”?(?: for .+)?$/u, '')
  const all = topic.entries(turn.world)
  const { entries, mentionedStates, words, missed } = findEntriesMatchingRequest(topic, all, {
    ...request,
    sentence,
    span: parseDateRangeOrAge(sentence),
  })
  const [only, ...others] = entries
  if (!only) return { text: `There are no ${[...mentionedStates, topic.called].join(' ')}.` }
  // Only perform the action if the record contains all names and quoted texts of the request or,
  // for a command, all of its keywords except the action itself. Otherwise, the user may mean
  // another record, so ask.
  const about = [getSearchableEntryText(only), only.is?.join(' '), topic.called].join(' ')
  const isActionWord = (word: string) =>
    sentence.toLowerCase().startsWith(word) || topic.acts?.some(({ pattern }) => pattern.test(word))
  const mentionedWords = request.isCommand
    ? words.filter((word) => !isActionWord(word))
    : findNamesAndQuotedTexts(sentence)
  const isMeant = others.length === 0 && !missed && mentionedWords.every(createWordMatcher(about))
  const done = isMeant && performRequestedAction(turn, topic, only, request)
  return done || askWhichEntry(topic, entries, request)
}

export function askWhichEntry(topic: Topic, entries: readonly Entry[], request: Request): Answer {
  // Once the user has chosen a record, all words of the request count as understood. Otherwise the
  // assistant would ask for another confirmation.
  const understoodText = getKeywords(request.sentence).join(' ')
  const performActionOrDescribeEntry = (nextTurn: Turn, entry: Entry) =>
    performRequestedAction(nextTurn, topic, entry, request, understoodText) ??
    describeEntry(nextTurn, topic, entry)
  const rows = formatEntryRows(entries, request)
  const next = toEntryChoices(entries.slice(0, MAX_LISTED), performActionOrDescribeEntry)
  const [only, ...others] = entries
  return only && others.length === 0
    ? addYesNoQuestion({ text: rows, next }, 'Do you mean this one?', (nextTurn) =>
        performActionOrDescribeEntry(nextTurn, only),
      )
    : { text: `Which one do you mean?\n\n${rows}`, next }
}

export const toEntryChoices = (
  entries: readonly Entry[],
  handleChoice: (turn: Turn, entry: Entry) => Answer,
): FollowUpContext => ({
  choices: entries.map((entry) => ({
    title: entry.title,
    answer: (turn) => handleChoice(turn, entry),
  })),
})

/** Returns as many complete paragraphs as fit into an answer. */
function getParagraphsWithinLengthLimit(text: string): string {
  const [first = '', ...otherParagraphs] = text.split('\n\n')
  return otherParagraphs.reduce(
    (all, next) => (all.length + next.length < 700 ? `${all}\n\n${next}` : all),
    first,
  )
}

function formatEntryTitleAsMarkdown({ title, link }: Entry): string {
  const name = title.replace(/\.$/, '')
  return link ? `[${name}](${link})` : `**${name}**`
}

const formatStateAndDay = ({ is = [], on, changed }: Entry) =>
  [is.find(Boolean), formatDate(on ?? changed, { year: false })].filter(Boolean).join(', ')

const formatEntryFacts = ({ facts = {} }: Entry): string[] =>
  Object.entries(facts).flatMap(([name, value]) => (value ? `- ${name}: ${value}` : []))

const formatEntryRows = (entries: readonly Entry[], { sentence }: Request) =>
  entries
    .slice(0, MAX_LISTED)
    .map((entry) => formatEntryRow(entry, sentence))
    .join('\n')

/**
 * Formats a record as one line of a list. The line ends with the reason why the record needs
 * attention, or with the sentence of its text that fits the question best.
 */
export function formatEntryRow(entry: Entry, question: string): string {
  const facts = Object.values(entry.facts ?? {}).slice(0, 3)
  const details = [formatStateAndDay(entry), ...facts].filter(Boolean).join(', ')
  const reason = entry.needs ?? findMostRelevantSentence(entry.text ?? '', question)
  const description = [details.replace(/\.$/, ''), reason].filter(Boolean).join('. ')
  return `- ${formatEntryTitleAsMarkdown(entry)}${description && `: ${description}`}`
}

/**
 * Finds the records with the state, service and days that a request mentions. Of these, returns the
 * ones that share the most words with the request.
 */
export function findEntriesMatchingRequest(topic: Topic, all: readonly Entry[], request: Request) {
  const { sentence, isAboutNews } = request
  const { states = [], from = [], pattern } = topic
  // Match "waits" with the state "waiting".
  const isMentioned = createWordMatcher(sentence.replace(/\bwaits?\b/i, 'waiting'))
  const mentionedStates = [...states, ...(topic.isOutside ? [] : from)].filter(isMentioned)
  const isDated = all.length === 0 || all.some(({ on, changed }) => on ?? changed)
  // If all records are in the past, "on Monday" means last Monday.
  const today = dateFromNow(0)
  const isOver = all.every(({ on, changed }) => (on ?? changed ?? '').slice(0, 10) <= today)
  const span =
    isOver && request.span && request.span.from > today
      ? parsePastDateRange(sentence)
      : request.span
  // Questions can ask for records without a certain detail: "Which contacts have no email address?"
  const [, missingField = ''] =
    /\b(?:have no|has no|without)(?: an?| any)? (\p{L}+)/iu.exec(sentence) ?? []
  const isRequestedFieldMissing = ({ facts = {} }: Entry) =>
    Object.entries(facts).every(([name, value]) => !value || !containsWords(name, missingField))
  const matchesFilters = (entry: Entry) =>
    matchesStateAndDay(entry) && (!missingField || isRequestedFieldMissing(entry))
  const matchesStateAndDay = ({ is = [], on, until, changed }: Entry) =>
    mentionedStates.every((word) =>
      is.some((it) => it && it.toLowerCase() === word.toLowerCase()),
    ) &&
    (!span ||
      !isDated ||
      overlapsDateSpan(
        (isAboutNews && changed) || (on ?? changed),
        span,
        isAboutNews ? null : until,
      ))

  const heard = pattern.exec(sentence)?.[0] ?? ''
  const isPartOfFilter = (word: string) =>
    pattern.test(word) ||
    [heard, ...mentionedStates].some((it) => containsWords(it, word)) ||
    from.some((it) => containsWords(word, it) || containsWords(it, word))
  const names = findNamesAndQuotedTexts(sentence).filter((name) => !isPartOfFilter(name))
  const words = [...getKeywords(sentence).filter((word) => !isPartOfFilter(word)), ...names]
  const scored = rankByMatch(all.filter(matchesFilters), words, getSearchableEntryText)
  const best = scored[0]?.score ?? 0
  const bestMatches = scored.filter(({ score }) => score === best).map(({ row }) => row)
  const entriesNeedingAttention = /\battention\b|\bshould i check\b/i.test(sentence)
    ? bestMatches.filter(({ needs }) => needs)
    : []
  const found = entriesNeedingAttention.length > 0 ? entriesNeedingAttention : bestMatches
  return {
    mentionedStates,
    words,
    isDated,
    entries: isAboutNews ? found.toSorted(compareNewestFirst) : found,
    missed: best > 0 ? undefined : names[0],
  }
}

const compareNewestFirst = (one: Entry, other: Entry) =>
  (other.changed ?? '').localeCompare(one.changed ?? '')

/**
 * Returns whether a time is within a span of days. If `endDate` is set, the days from `startTime`
 * to `endDate` only have to overlap with the span.
 */
export function overlapsDateSpan(
  startTime: string | null | undefined,
  { from, to }: Span,
  endDate?: string | null,
): boolean {
  const date = parseTimeFromService(startTime)
  const day = date && formatLocalIsoDate(date)
  return day !== null && (endDate ?? day) >= from && day <= to
}

/** All text of a record that a question can match. */
export const getSearchableEntryText = ({ title, about = [], facts = {}, text }: Entry) =>
  [title, ...about, ...Object.values(facts), text].join(' ')
