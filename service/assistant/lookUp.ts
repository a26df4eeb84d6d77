import type { World } from '../world/world.ts'
import { findPanelDestinationByName } from '../../src/app/panels/destinations.ts'
import { PANELS } from '../../src/app/panels/registry.ts'
import type { Answer, Turn } from './answer.ts'
import { createOpenPanelEvent } from './events.ts'
import { answerWithRelatedEntries } from './searchAllTopics.ts'
import { explainCommandFromHelpGuide } from './guide.ts'
import { createLetter } from './letter.ts'
import { askForDetails, createDraftAnswer } from './next.ts'
import { parseUserRequest, findTitleInSentence, type Request } from './request.ts'
import { findMentionedEntries, removeExtensionFromMultiWordTitle } from './findRowsByName.ts'
import {
  performRequestedAction,
  askWhichEntry,
  canPerformRequest,
  explainUnsupportedCommand,
  answerWithEntryList,
  describeEntry,
  getSearchableEntryText,
  performActionOnMatchingEntry,
} from './answerAboutEntries.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import { performOrAskToConfirm } from './performOrAskToConfirm.ts'
import { capitalize, createWordMatcher, findNamesAndQuotedTexts, findQuotedTexts } from './words.ts'

/** Answers requests that don't match any skill, by searching the company's records. */
export function answerFromRecords(turn: Turn, phrase: string): Answer | null {
  // The app adds the open view to some requests, such as "using scope files:harbor-street". Remove
  // the part after the colon, so that it isn't taken for the title of a record.
  const text = phrase.replace(/(\busing scope \w+):\S+/, '$1')
  const asked = parseUserRequest(text)
  const request = asked.newThing
    ? asked
    : parseUserRequest(addQuotesAroundRecordTitle(turn.world, text))
  const { newThing, isCommand } = request
  const topics = findTopicsInSentence(request.sentence, turn.panel)
  const isAnywhere = topics.length === 0 && turn.files.length === 0
  const quoted = findQuotedRecord(turn, topics, request)
  const relatedAnswer =
    isAnywhere &&
    !(quoted && canPerformRequest(quoted.topic, request)) &&
    answerWithRelatedEntries(turn, request)
  if (relatedAnswer) return relatedAnswer
  const missing = topics[0]?.missing?.(turn.world, request.sentence)
  if (missing) return askToConnectService(turn, missing)

  const named = quoted ?? findMentionedRecord(turn, topics, request)
  const topic = topics[0] ?? named?.topic
  if (named?.other && isCommand)
    return askWhichEntry(named.topic, [named.entry, named.other], request)
  const done = named && performRequestedAction(turn, named.topic, named.entry, request)
  if (done) return done
  if (topic && !named && canPerformRequest(topic, request))
    return performActionOnMatchingEntry(turn, topic, request)
  const [kind] = newThing ? findTopicsInSentence(newThing) : []
  if (kind?.make && isNewRecordOfTopicRequested(kind, newThing ?? ''))
    return createRecordOrAskForDetails(turn, kind, request, named?.entry)
  const capableTopic =
    !named && (newThing || isCommand)
      ? topics.find((it) => it.isOutside === topic?.isOutside && canPerformRequest(it, request))
      : undefined
  if (capableTopic) return performActionOnMatchingEntry(turn, capableTopic, request)
  if (newThing && isWritingRequest(newThing))
    return createDraftAnswer('Here’s a start:', createLetterOrOutlineDraft(newThing))
  // Return null if the message is only about its attached files, so that the files are read
  // instead.
  if (!topic || (topics.length === 0 && turn.files.length > 0)) return null
  if (newThing || isCommand)
    return (
      explainCommandFromHelpGuide(turn, text) ??
      explainUnsupportedCommand(turn, named?.topic ?? topic, named?.entry)
    )
  return named
    ? describeEntry(turn, named.topic, named.entry)
    : answerWithEntryList(turn, topic, request)
}

/**
 * Returns whether the user wants a new record of this kind. "Log 2 hours in Clio for the matter …"
 * mentions a matter, but doesn't ask for a new one.
 */
const isNewRecordOfTopicRequested = ({ isOutside, pattern }: Topic, newThing: string) =>
  !isOutside || pattern.test(newThing.replace(/ (?:for|to|in|on|with) .*/i, ''))

/**
 * Returns the topics of a sentence, in the order in which it mentions them. If it names an external
 * service, the topics of this service come first.
 */
export function findTopicsInSentence(sentence: string, panel?: string): Topic[] {
  // Quoted titles aren't topics: “Material order” isn't an order.
  const textWithoutQuotes = sentence.replaceAll(/“[^” ]+ [^”]+”/g, '“”')
  const isSaid = createWordMatcher(textWithoutQuotes)
  // Ignore "plan" if it is a verb: "plan a campaign" isn't about plans.
  const words = textWithoutQuotes.replace(/\bplan (?=(?:an?|my|our|the|newsletter) )/gi, '')
  const fromService = TOPICS.filter(({ from = [] }) => from.some(isSaid))
  const otherTopics = TOPICS.filter((it) => !it.isOutside && !fromService.includes(it))
  const findMentionedTopics = (topics: readonly Topic[], searchedText = words) =>
    topics
      .flatMap((topic) => {
        const heard = topic.pattern.exec(searchedText)
        return heard ? { topic, at: heard.index, length: heard[0].length } : []
      })
      // Of two topics at the same position, the longer match comes first: "website chats" is more
      // specific than "website".
      .toSorted((a, b) => a.at - b.at || b.length - a.length)
      .map(({ topic }) => topic)
  // Don't look for topics in the name of the service: "Zoho People" doesn't refer to people.
  const names = fromService.flatMap(({ from: [name] = [] }) => name ?? [])
  const mentionedTopics = findMentionedTopics(
    fromService,
    names.reduce((text, name) => text.replace(name, ''), words),
  )
  const found = [
    ...(mentionedTopics.length > 0 ? mentionedTopics : fromService),
    ...findMentionedTopics(otherTopics),
  ]
  // If no topic was found, look for topics of the open panel: in the Trello panel, "cards" are
  // Trello cards.
  return found.length > 0
    ? found
    : findMentionedTopics(TOPICS.filter((it) => isTopicShownInPanel(it, panel)))
}

export function isTopicShownInPanel({ panel: name }: Topic, panel: string | undefined): boolean {
  const place = name && findPanelDestinationByName(PANELS, 'assistant', name)
  return Boolean(place && place.panel === panel)
}

/**
 * Returns whether a sentence is about an external service. For example, the calendar must not
 * answer "What is on our JobNimbus schedule today?".
 */
export const isAboutExternalService = (sentence: string) =>
  findTopicsInSentence(sentence)[0]?.isOutside === true

/**
 * Puts the title of a record into quotation marks, so that its words aren't taken as topics: "What
 * is in Material order for Harbor Street?" isn't about orders.
 */
function addQuotesAroundRecordTitle(world: World, text: string): string {
  if (/[“"]/.test(text) || findTopicsInSentence(text).length === 0) return text
  const phrase = text.toLowerCase()
  for (const { title } of TOPICS.flatMap((topic) => topic.entries(world))) {
    const name = removeExtensionFromMultiWordTitle(title)
    const at = phrase.indexOf(name.toLowerCase())
    if (at >= 0 && name.split(' ').length > 2 && findTopicsInSentence(name).length > 0)
      return `${text.slice(0, at)}“${title}”${text.slice(at + name.length)}`
  }
  return text
}

interface MentionedRecord {
  topic: Topic
  entry: Entry
  /**
   * A second record, if the sentence contains the number of one record and the title of another.
   */
  other?: Entry | undefined
}

/** Finds the record that a request is about. Files attached to the message count as mentioned. */
function findMentionedRecord(
  turn: Turn,
  topics: readonly Topic[],
  request: Request,
): MentionedRecord | undefined {
  const phrase = [request.sentence, ...turn.files.map(({ id }) => id)].join(' ')
  const isAnywhere = topics.length === 0 || turn.files.length > 0
  // In a command, search the text before "to" first, because a destination may follow: "move the
  // price list to Photos" is about the price list.
  const moved =
    request.isCommand && !/\bapprove\b/i.test(phrase) ? phrase.replace(/ to .*/, '') : phrase
  const ownTopics = TOPICS.filter(({ isOutside }) => !isOutside)
  const mentionedRecords = (isAnywhere ? ownTopics : topics).flatMap((topic) => {
    const entries = topic.entries(turn.world)
    const minLength = isAnywhere ? 4 : 1
    const [entry, other] =
      [moved, phrase]
        .map((words) => findMentionedEntries(entries, words, minLength))
        .find((it) => it.length > 0) ?? []
    return entry ? { topic, entry, other } : []
  })
  return (
    mentionedRecords.find(({ topic }) => canPerformRequest(topic, request)) ??
    findUnpaidRecordForReminder(turn, request) ??
    mentionedRecords[0]
  )
}

/**
 * Finds the record whose full title is in quotation marks. Prefers records of the mentioned
 * `topics`. A record of another topic is only used if it supports the requested action and none of
 * the mentioned topics does, or if no topic is mentioned.
 */
function findQuotedRecord(
  { world }: Turn,
  topics: readonly Topic[],
  request: Request,
): MentionedRecord | undefined {
  const titles = findQuotedTexts(request.sentence)
  if (titles.length === 0) return undefined
  const found = [...new Set([...topics, ...TOPICS])].flatMap((topic) => {
    const entry = topic.entries(world).find(({ title }) => titles.includes(title))
    return entry ? { topic, entry } : []
  })
  return (
    found.find(({ topic }) => topics.includes(topic)) ??
    (topics.some((topic) => canPerformRequest(topic, request))
      ? undefined
      : found.find(({ topic }) => canPerformRequest(topic, request))) ??
    (topics.length === 0 ? found[0] : undefined)
  )
}

/**
 * Finds the unpaid or unanswered record, such as an invoice, about which a person should get a
 * reminder. An example of such a request is "Draft a reminder to Dunmore Parish".
 */
function findUnpaidRecordForReminder({ world }: Turn, request: Request) {
  const names = findNamesAndQuotedTexts(request.sentence)
  if (names.length === 0 || !REMINDER_PATTERN.test(request.sentence)) return undefined
  const matches = TOPICS.filter((topic) => canPerformRequest(topic, request)).flatMap((topic) => {
    const isUnpaidRecordMentioningNames = (entry: Entry) =>
      entry.is?.some((it) => it && UNPAID_STATES.includes(it)) &&
      names.every(createWordMatcher(getSearchableEntryText(entry)))
    const entry = topic.entries(world).find(isUnpaidRecordMentioningNames)
    return entry ? { topic, entry } : []
  })
  return matches.find(({ entry }) => entry.is?.includes('overdue')) ?? matches[0]
}

const REMINDER_PATTERN = /\bremind\b|\b(?:draft|write|prepare|send)\b.*\b(?:reminder|follow-up)\b/i
const UNPAID_STATES = ['overdue', 'open', 'waiting']

const askToConnectService = (turn: Turn, reason: string): Answer => ({
  text: `${reason} You can fix that in Integrations, then ask me again.`,
  events: [createOpenPanelEvent(turn, 'integrations')],
})

function createRecordOrAskForDetails(
  turn: Turn,
  kind: Topic,
  request: Request,
  about?: Entry,
): Answer {
  const { newThing, asks } = request
  const requestedTitle = findTitleInSentence(
    (newThing ?? '').split(/(?<=[\p{L}\d]{2})[.;] /u)[0] ?? '',
  )
  const title =
    !requestedTitle || VAGUE_SUBJECT.test(requestedTitle) ? about?.title : requestedTitle
  const createOrListRecords = (nextTurn: Turn, recordTitle: string, fullRequest = request) =>
    performOrAskToConfirm(nextTurn, fullRequest.sentence, kind.called, (it) =>
      kind.make ? kind.make(it, capitalize(recordTitle), fullRequest) : null,
    ) ?? answerWithEntryList(nextTurn, kind, fullRequest)
  if (title && asks.length === 0) return createOrListRecords(turn, title)
  return askForDetails(asks.length > 0 ? asks : ['what should it be about'], (nextTurn, words) => {
    const subject = LABELED_TITLE.exec(nextTurn.text)?.[1]?.trim()
    return createOrListRecords(
      nextTurn,
      subject ?? (title ? `${title}: ${words}` : getSubjectFromReply(words, asks)),
      {
        ...request,
        sentence: `${request.sentence} ${words}`,
        details: words,
      },
    )
  })
}

/** Matches a title with its label, such as "Subject: Is your roof ready?" */
const LABELED_TITLE = /^(?:subject|title|topic): *(.+)$/im

/**
 * Finds the topic in the user's reply to several questions. Returns the part that answers the
 * question about the topic, or the whole reply if it doesn't have one part for each question.
 */
function getSubjectFromReply(replyText: string, questions: readonly string[]): string {
  const parts = replyText.split(/[,;\n]+ */)
  const index = questions.findIndex((it) => /\b(?:topics?|subject|title|about)\b/i.test(it))
  return (parts.length === questions.length && parts[index]) || replyText
}

/** Matches phrases that don't describe a topic, such as "my business" in "for my business". */
const VAGUE_SUBJECT =
  /^(?:this|that|these|it|me|us|(?:one of )?my (?:business|company|(?:connected|selected) .*)|the selected .*)\b/i

const isWritingRequest = (userRequest: string) =>
  /\b(?:write|draft|prepare)\b/i.test(userRequest) &&
  !/\b(?:php|python|javascript|sql|script that|code)\b/i.test(userRequest)

/** Drafts a text that doesn't belong to any tool. The user fills in the parts in brackets. */
function createLetterOrOutlineDraft(wish: string): string {
  const [said = '', to = '[name]'] = / to (\p{Lu}\p{L}+(?: \p{Lu}\p{L}+)*)/u.exec(wish) ?? []
  const isLetter = /\b(?:letter|e?mail|message|reminder|reply|answer|note)\b/i.test(wish)
  const subject = findTitleInSentence(isLetter ? wish.replace(said, '') : wish) ?? '[subject]'
  return isLetter
    ? createLetter(to, `I’m writing about ${subject}. [What you want to say]`)
    : `**${capitalize(subject)}**\n\n- Audience: [who should read it]\n- Key message: [the one thing they should know]\n- Next step: [what they should do]`
}
