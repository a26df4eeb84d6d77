import type { World } from '../world/world.ts'
import { findPanelByName } from '../../src/app/panels/destinations.ts'
import { PANELS } from '../../src/app/panels/registry.ts'
import type { Answer, Turn } from './answer.ts'
import { openPanel } from './events.ts'
import { listAbout } from './across.ts'
import { explain } from './guide.ts'
import { letterTo } from './letter.ts'
import { askFirst, drafted } from './next.ts'
import { readRequest, titleIn, type Request } from './request.ts'
import { entriesIn, nameOf } from './named.ts'
import { actOn, askWhich, canDo, cannot, list, tell, textOf, whichOne } from './tell.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import { doOrConfirm } from './doOrConfirm.ts'
import { capitalized, wordMatcher, namesIn, quotedIn } from './words.ts'

/** Answers requests that don't match any skill, by searching the company's records. */
export function lookUp(turn: Turn, said: string): Answer | null {
  // The app adds the name of the open view: "using scope files:harbor-street" isn't a title.
  const text = said.replace(/(\busing scope \w+):\S+/, '$1')
  const asked = readRequest(text)
  const request = asked.newThing ? asked : readRequest(withTitleQuoted(turn.world, text))
  const { newThing, isCommand } = request
  const topics = topicsIn(request.sentence, turn.panel)
  const isAnywhere = topics.length === 0 && turn.files.length === 0
  const quoted = findQuoted(turn, topics, request)
  const known = isAnywhere && !(quoted && canDo(quoted.topic, request)) && listAbout(turn, request)
  if (known) return known
  const missing = topics[0]?.missing?.(turn.world, request.sentence)
  if (missing) return connectFirst(turn, missing)

  const named = quoted ?? findNamed(turn, topics, request)
  const topic = topics[0] ?? named?.topic
  if (named?.other && isCommand) return askWhich(named.topic, [named.entry, named.other], request)
  const done = named && actOn(turn, named.topic, named.entry, request)
  if (done) return done
  if (topic && !named && canDo(topic, request)) return whichOne(turn, topic, request)
  const [kind] = newThing ? topicsIn(newThing) : []
  if (kind?.make && isWanted(kind, newThing ?? ''))
    return makeOne(turn, kind, request, named?.entry)
  const able =
    !named && (newThing || isCommand)
      ? topics.find((it) => it.isOutside === topic?.isOutside && canDo(it, request))
      : undefined
  if (able) return whichOne(turn, able, request)
  if (newThing && isText(newThing)) return drafted('Here’s a start:', draft(newThing))
  // If the message is only about the attached files, they are read instead.
  if (!topic || (topics.length === 0 && turn.files.length > 0)) return null
  if (newThing || isCommand)
    return explain(turn, text) ?? cannot(turn, named?.topic ?? topic, named?.entry)
  return named ? tell(turn, named.topic, named.entry) : list(turn, topic, request)
}

/** "Log 2 hours in Clio for the matter …" doesn't create a matter. */
const isWanted = ({ isOutside, pattern }: Topic, newThing: string) =>
  !isOutside || pattern.test(newThing.replace(/ (?:for|to|in|on|with) .*/i, ''))

/**
 * The topics of a sentence, in the order in which it mentions them. The name of an external service
 * takes precedence over other words.
 */
export function topicsIn(sentence: string, panel?: string): Topic[] {
  // Quoted titles aren't topics: “Material order” isn't an order.
  const own = sentence.replaceAll(/“[^” ]+ [^”]+”/g, '“”')
  const isSaid = wordMatcher(own)
  // "Plan a campaign" isn't about plans.
  const words = own.replace(/\bplan (?=(?:an?|my|our|the|newsletter) )/gi, '')
  const fromService = TOPICS.filter(({ from = [] }) => from.some(isSaid))
  const others = TOPICS.filter((it) => !it.isOutside && !fromService.includes(it))
  const heardAmong = (topics: readonly Topic[], said = words) =>
    topics
      .flatMap((topic) => {
        const heard = topic.pattern.exec(said)
        return heard ? { topic, at: heard.index, length: heard[0].length } : []
      })
      // "Website chats" is more specific than "website".
      .toSorted((a, b) => a.at - b.at || b.length - a.length)
      .map(({ topic }) => topic)
  // The name "Zoho People" doesn't refer to the people in it.
  const names = fromService.flatMap(({ from: [name] = [] }) => name ?? [])
  const meant = heardAmong(
    fromService,
    names.reduce((text, name) => text.replace(name, ''), words),
  )
  const found = [...(meant.length > 0 ? meant : fromService), ...heardAmong(others)]
  // If the Trello panel is open, "cards" are Trello cards.
  return found.length > 0 ? found : heardAmong(TOPICS.filter((it) => isShown(it, panel)))
}

export function isShown({ panel: name }: Topic, panel: string | undefined): boolean {
  const place = name && findPanelByName(PANELS, 'assistant', name)
  return Boolean(place && place.panel === panel)
}

/**
 * Returns whether a sentence is about an external service. The calendar can't answer "What is on
 * our JobNimbus schedule today?".
 */
export const isAboutOutside = (sentence: string) => topicsIn(sentence)[0]?.isOutside === true

/**
 * Puts a title into quotation marks, so that its words aren't taken as topics: "What is in Material
 * order for Harbor Street?" isn't about orders.
 */
function withTitleQuoted(world: World, text: string): string {
  if (/[“"]/.test(text) || topicsIn(text).length === 0) return text
  const said = text.toLowerCase()
  for (const { title } of TOPICS.flatMap((topic) => topic.entries(world))) {
    const name = nameOf(title)
    const at = said.indexOf(name.toLowerCase())
    if (at >= 0 && name.split(' ').length > 2 && topicsIn(name).length > 0)
      return `${text.slice(0, at)}“${title}”${text.slice(at + name.length)}`
  }
  return text
}

interface Named {
  topic: Topic
  entry: Entry
  /**
   * A second record, if the sentence contains the number of the first one but the title of this
   * one.
   */
  other?: Entry | undefined
}

/**
 * Finds the record that a request is about. Attached files count as mentioned, even without a
 * topic.
 */
function findNamed(turn: Turn, topics: readonly Topic[], request: Request): Named | undefined {
  const said = [request.sentence, ...turn.files.map(({ id }) => id)].join(' ')
  const isAnywhere = topics.length === 0 || turn.files.length > 0
  // "Move the price list to Photos" is about the price list.
  const moved = request.isCommand && !/\bapprove\b/i.test(said) ? said.replace(/ to .*/, '') : said
  const own = TOPICS.filter(({ isOutside }) => !isOutside)
  const found = (isAnywhere ? own : topics).flatMap((topic) => {
    const entries = topic.entries(turn.world)
    const least = isAnywhere ? 4 : 1
    const [entry, other] =
      [moved, said].map((words) => entriesIn(entries, words, least)).find((it) => it.length > 0) ??
      []
    return entry ? { topic, entry, other } : []
  })
  return found.find(({ topic }) => canDo(topic, request)) ?? findOwed(turn, request) ?? found[0]
}

/**
 * Finds the record whose full title is in quotation marks. If the sentence mentions another topic,
 * the record must support the requested action.
 */
function findQuoted(
  { world }: Turn,
  topics: readonly Topic[],
  request: Request,
): Named | undefined {
  const titles = quotedIn(request.sentence)
  if (titles.length === 0) return undefined
  const found = [...new Set([...topics, ...TOPICS])].flatMap((topic) => {
    const entry = topic.entries(world).find(({ title }) => titles.includes(title))
    return entry ? { topic, entry } : []
  })
  return (
    found.find(({ topic }) => topics.includes(topic)) ??
    (topics.some((topic) => canDo(topic, request))
      ? undefined
      : found.find(({ topic }) => canDo(topic, request))) ??
    (topics.length === 0 ? found[0] : undefined)
  )
}

/**
 * Finds the open record of a person who should get a reminder: "Draft a reminder to Dunmore
 * Parish".
 */
function findOwed({ world }: Turn, request: Request) {
  const names = namesIn(request.sentence)
  if (names.length === 0 || !REMINDING.test(request.sentence)) return undefined
  const found = TOPICS.filter((topic) => canDo(topic, request)).flatMap((topic) => {
    const isOwed = (entry: Entry) =>
      entry.is?.some((it) => it && OWED.includes(it)) && names.every(wordMatcher(textOf(entry)))
    const entry = topic.entries(world).find(isOwed)
    return entry ? { topic, entry } : []
  })
  return found.find(({ entry }) => entry.is?.includes('overdue')) ?? found[0]
}

const REMINDING = /\bremind\b|\b(?:draft|write|prepare|send)\b.*\b(?:reminder|follow-up)\b/i
const OWED = ['overdue', 'open', 'waiting']

const connectFirst = (turn: Turn, missing: string): Answer => ({
  text: `${missing} You can fix that under Integrations, next to our conversation. Then ask me again.`,
  events: [openPanel(turn, 'integrations')],
})

function makeOne(turn: Turn, kind: Topic, request: Request, about?: Entry): Answer {
  const { newThing, asks } = request
  const said = titleIn((newThing ?? '').split(/(?<=[\p{L}\d]{2})[.;] /u)[0] ?? '')
  const title = !said || VAGUE.test(said) ? about?.title : said
  const make = (later: Turn, words: string, told = request) =>
    doOrConfirm(later, told.sentence, kind.called, (it) =>
      kind.make ? kind.make(it, capitalized(words), told) : null,
    ) ?? list(later, kind, told)
  if (title && asks.length === 0) return make(turn, title)
  return askFirst(asks.length > 0 ? asks : ['what should it be about'], (later, words) => {
    const subject = LABELLED.exec(later.text)?.[1]?.trim()
    return make(later, subject ?? (title ? `${title}: ${words}` : topicOf(words, asks)), {
      ...request,
      sentence: `${request.sentence} ${words}`,
      told: words,
    })
  })
}

/** Example: "Subject: Is your roof ready?" */
const LABELLED = /^(?:subject|title|topic): *(.+)$/im

/** If the user has answered each question, one of the answers is the topic. */
function topicOf(words: string, asks: readonly string[]): string {
  const parts = words.split(/[,;\n]+ */)
  const index = asks.findIndex((it) => /\b(?:topics?|subject|title|about)\b/i.test(it))
  return (parts.length === asks.length && parts[index]) || words
}

/** "For my business" doesn't describe a topic. */
const VAGUE =
  /^(?:this|that|these|it|me|us|(?:one of )?my (?:business|company|(?:connected|selected) .*)|the selected .*)\b/i

const isText = (wish: string) =>
  /\b(?:write|draft|prepare)\b/i.test(wish) &&
  !/\b(?:php|python|javascript|sql|script that|code)\b/i.test(wish)

/** Drafts a text that doesn't belong to any tool. The user fills in the parts in brackets. */
function draft(wish: string): string {
  const [said = '', to = '[name]'] = / to (\p{Lu}\p{L}+(?: \p{Lu}\p{L}+)*)/u.exec(wish) ?? []
  const isLetter = /\b(?:letter|e?mail|message|reminder|reply|answer|note)\b/i.test(wish)
  const subject = titleIn(isLetter ? wish.replace(said, '') : wish) ?? '[subject]'
  return isLetter
    ? letterTo(to, `I’m writing about ${subject}. [What you want to say]`)
    : `**${capitalized(subject)}**\n\n- For whom: [who should read it]\n- What they should know: [the most important sentence]\n- What they should do: [the next step]`
}
