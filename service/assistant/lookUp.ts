import { ACCOUNT } from '../company/company.ts'
import type { Answer, Turn } from './answer.ts'
import { openPanel } from './events.ts'
import { askFirst, drafted } from './next.ts'
import { readRequest, titleIn, type Request } from './request.ts'
import { actOn, canDo, linesOf, list, listAbout, tell, whichOne } from './tell.ts'
import { TOPICS, type Entry, type Topic } from './topics.ts'
import { capitalized, hearer } from './words.ts'

/** Answers from the company's records, for whatever no skill has heard. */
export function lookUp(turn: Turn, text: string): Answer | null {
  const request = readRequest(text)
  const { sentence, wants } = request
  const topics = topicsIn(sentence)
  const [topic] = topics
  if (!topic) return wants === 'facts' ? listAbout(turn, request) : null

  const [named] = topics.flatMap((it) => {
    const entry = entryIn(it.entries(turn.world), sentence)
    return entry ? { topic: it, entry } : []
  })
  const done = named && actOn(turn, named.topic, named.entry, request)
  if (done) return done
  if (wants === 'something new' && topic.make) return makeOne(turn, topic, request)
  const able = named ? undefined : topics.find((it) => canDo(it, request))
  if (able) return whichOne(turn, able, request)
  if (wants === 'something new')
    return drafted('Here is a beginning:', draft(request, named?.entry))
  if (wants === 'a change') return cannot(turn, named?.topic ?? topic, named?.entry)
  return named ? tell(turn, named.topic, named.entry) : list(turn, topic, request)
}

/** The tools that are meant: an outside service says more than a common word, the first more than the rest. */
export function topicsIn(sentence: string): Topic[] {
  const isSaid = hearer(sentence)
  const fromService = TOPICS.filter(({ from = [] }) => from.some(isSaid))
  const heard = (fromService.length > 0 ? fromService : TOPICS)
    .map((topic) => ({ topic, at: sentence.search(topic.hears) }))
    .filter(({ at }) => at >= 0)
    .toSorted((a, b) => a.at - b.at)
    .map(({ topic }) => topic)
  return heard.length > 0 ? heard : fromService
}

/** The record that is said by its id, by another number that it has, or by its whole title. */
function entryIn(entries: readonly Entry[], sentence: string): Entry | undefined {
  const isSaid = hearer(sentence)
  const hasNumber = ({ id, about = [] }: Entry) =>
    [String(id), ...about].some((it) => it && /\d/.test(it) && isSaid(it))
  return entries.find(hasNumber) ?? entries.find(({ title }) => isSaid(title))
}

function makeOne(turn: Turn, topic: Topic, request: Request): Answer {
  const { sentence, asks } = request
  const title = titleIn(sentence)
  const make = (later: Turn, words: string) =>
    topic.make?.(later, capitalized(words), request) ?? list(later, topic, request)
  if (title && asks.length === 0) return make(turn, title)
  return askFirst(asks.length > 0 ? asks : ['what should it be about'], (later, words) =>
    make(later, title ? `${title}: ${words}` : words),
  )
}

/** A text that no tool holds. */
function draft({ sentence }: Request, about?: Entry): string {
  const subject = about?.title ?? titleIn(sentence) ?? '[subject]'
  const facts = about ? linesOf(about).join('\n') : ''
  return `Dear [name],\n\nI am writing about ${subject}.\n\n${facts && `${facts}\n\n`}Kind regards\n${ACCOUNT.name}`
}

/** A list would be no answer to a command. */
function cannot(turn: Turn, topic: Topic, entry?: Entry): Answer {
  const known = entry && tell(turn, topic, entry)
  const way = topic.panel ? ' Its panel can, beside our conversation.' : ''
  return {
    text: [`I can’t do that from here.${way}`, known?.text].filter(Boolean).join('\n\n'),
    ...(topic.panel && { events: known?.events ?? [openPanel(turn, topic.panel)] }),
    ...(known?.next && { next: known.next }),
  }
}
