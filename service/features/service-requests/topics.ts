/*
 * Describes requests and calls to the assistant as topics: how to recognise them, which entries
 * they have and what can be done with them. Requests are filtered, sorted and turned into entries
 * by the same functions for both topics, and calls add the unknown callers. Actions look the
 * request up by the entry's id, change it through its feature and return events that open the
 * panel and report the change. A reply by email is sent only after the user has confirmed it.
 */
import { titleCaseKey } from '../../../src/lib/text.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { createLetter } from '../../assistant/letter.ts'
import { createDraftAnswer, addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { capitalize } from '../../assistant/words.ts'
import type { World } from '../../world/world.ts'
import leadTracker from '../lead-tracker/leads.ts'
import serviceRequests, { isRequestClosed, type ServiceRequest } from './requests.ts'
import unknownCallers from './unknownCallers.ts'

const HOUR_MS = 3_600_000

/**
 * Counts completed hours: 90 minutes give 1.
 */
const getRequestAgeInHours = ({ created_at }: ServiceRequest) =>
  Math.floor((Date.now() - Date.parse(created_at)) / HOUR_MS)
/**
 * Closed requests don't count, however old they are.
 */
export const hasWaitedForADay = (request: ServiceRequest) =>
  !isRequestClosed(request) && getRequestAgeInHours(request) > 24

/**
 * The first two hours both read “an hour”, so a new request never shows “0 hours”. 5 hours give “5
 * hours”, 30 give “a day”, and 50 give “2 days”.
 */
function formatWaitingTime(request: ServiceRequest): string {
  const hours = getRequestAgeInHours(request)
  if (hours < 24) return hours < 2 ? 'an hour' : `${hours} hours`
  return hours < 48 ? 'a day' : `${Math.floor(hours / 24)} days`
}

export const REQUESTS: Topic = {
  called: 'service requests',
  pattern: /\brequests\b|\b(?:service|customer|this|new|the|an?) request\b/i,
  states: ['open', 'waiting', 'closed', 'urgent', 'unread', 'quote', 'appointment', 'complaint'],
  panel: 'service_requests',
  example: 'Which requests are open?',
  // Rebuilt on each call, so entries reflect the latest changes. The sorting function is a
  // constant declared further down, so this must not run while the module is still loading.
  entries: (world) => getRequestsSortedByUrgency(world).map(toRequestEntry),
  acts: [
    {
      pattern: /\b(?:answer|reply|respond|tell|write to)\b/i,
      answer(turn, { id }, { sentence }) {
        const { client_name, client_email, subject } = turn.world.use(serviceRequests).get(id)
        // Takes what follows “that” or a colon: “answer that we come on Friday.” gives “we come on
        // Friday”. The final full stop is dropped because the letter adds its own. Without such
        // words, a placeholder shows the user what to fill in.
        const words = /(?:\bthat |: )(.+?)\.?$/.exec(sentence)?.[1] ?? '[What you want to say]'
        const text = createLetter(
          client_name,
          `Thank you for your message about “${subject}”. ${capitalize(words)}.`,
        )
        // Stops before drafting, since the reply could only go out by email.
        if (!client_email)
          return { text: `${client_name} didn’t leave an email address. It’s best to call.` }
        // Holds the current wording in an object that both callbacks share. Editing the draft
        // replaces the text, and confirming sends whatever is there by then, not the first
        // version.
        const written = { text }
        const answer = createDraftAnswer(
          `Here’s a draft to ${client_email}:`,
          text,
          (_turn, other) => {
            written.text = other
          },
        )
        return addYesNoQuestion(answer, 'Should I send it?', (nextTurn) => {
          // The confirmation comes in a later turn, so it uses that turn's world and events.
          nextTurn.world
            .use(serviceRequests)
            .sendResponse(id, { message: written.text, method: 'email' })
          return createRequestChangedAnswer(nextTurn, id, `I’ve sent your reply to ${client_name}.`)
        })
      },
    },
    {
      pattern: /\blead\b/i,
      // Copies the request's details into a new lead. The request itself isn't changed or closed,
      // so the change event names the lead.
      answer(turn, { id }) {
        const request = turn.world.use(serviceRequests).get(id)
        const lead = turn.world.use(leadTracker).leads.add({
          title: request.subject,
          contact_name: request.client_name,
          email: request.client_email,
          phone: request.client_phone,
          requirement: request.description,
          source: 'service_request',
        })
        return {
          text: `“${lead.title}” is in your Lead Tracker with everything ${request.client_name} told us.`,
          events: [
            createOpenPanelEvent(turn, 'lead_tracker'),
            createResourceChangedEvent('lead_tracker', lead.id),
          ],
        }
      },
    },
    {
      pattern:
        /\b(?:mark|set|close|finish|complete)\b.*\b(?:closed?|resolved|done|finish|complete)\b|^close\b/i,
      // Takes effect at once, without asking for confirmation as the reply does.
      answer(turn, { id, title }) {
        turn.world.use(serviceRequests).changeStatusOrPriority(id, { status: 'resolved' })
        return createRequestChangedAnswer(turn, id, `“${title}” is resolved.`)
      },
    },
    {
      pattern: /\b(?:mark|set|make)\b.*\burgent\b/i,
      answer(turn, { id, title }) {
        turn.world.use(serviceRequests).changeStatusOrPriority(id, { priority: 'urgent' })
        return createRequestChangedAnswer(turn, id, `“${title}” is now urgent.`)
      },
    },
  ],
}

export const CALLS: Topic = {
  called: 'calls',
  pattern:
    /\bwho (?:has )?called\b|\bcallers?\b|\b(?:missed|phone|unknown) calls?\b|\bcall back\b/i,
  panel: 'service_requests',
  example: 'Who called today?',
  // Combines requests that came in by phone with unknown callers. The two kinds carry different
  // states: requests have `open` or `closed`, while a caller has just the disposition in words. A
  // caller without a name is listed by number.
  entries(world) {
    const calls: Entry[] = [
      ...getRequestsSortedByUrgency(world)
        .filter(({ source }) => source === 'phone')
        .map(toRequestEntry),
      ...world
        .use(unknownCallers)
        .all()
        .map(
          ({ id, caller_name, caller_number, disposition, summary, transcript, created_at }) => ({
            id,
            title: caller_name || caller_number.replace(/^\+1(\d{3})(\d{3})(\d{4})$/, '($1) $2-$3'),
            is: [titleCaseKey(disposition).toLowerCase()],
            on: created_at,
            text: summary || transcript,
          }),
        ),
    ]
    // Puts the newest first, unlike the requests topic, which replaces the order in which the two
    // lists were joined. Entries without a date come last.
    return calls.toSorted((a, b) => (b.on ?? '').localeCompare(a.on ?? ''))
  },
}

export const topics: readonly Topic[] = [REQUESTS, CALLS]

/**
 * Returns the customers' requests without spam and archived ones: first the urgent ones, then other
 * open ones, then closed ones. Within each group, the oldest come first.
 */
const getRequestsSortedByUrgency = (world: World) =>
  world
    .use(serviceRequests)
    .all()
    .filter(({ is_spam, is_archived }) => !is_spam && !is_archived)
    .toSorted(
      (a, b) =>
        getRequestSortRank(a) - getRequestSortRank(b) || a.created_at.localeCompare(b.created_at),
    )

/**
 * Lower ranks come first. Closed is tested before urgent, so a closed request gets 2 even if its
 * priority is still urgent.
 */
function getRequestSortRank(request: ServiceRequest): number {
  if (isRequestClosed(request)) return 2
  return request.priority === 'urgent' ? 0 : 1
}

/**
 * Turns a request into the assistant's form. The `is` list holds the words by which entries are
 * filtered, and conditions that don't hold leave `false` in it. An open request counts as both
 * `open` and `waiting`, and `urgent` is given only while it's open. `needs` is filled for urgent
 * or long-waiting requests: an urgent one from three hours ago says “Waiting for 3 hours.”
 */
function toRequestEntry(request: ServiceRequest): Entry {
  const { id, subject, status, request_type, priority, read_at, description } = request
  const isOpen = !isRequestClosed(request)
  const isUrgent = priority === 'urgent'
  return {
    id,
    title: subject,
    is: [
      isOpen && isUrgent && 'urgent',
      ...(isOpen ? ['open', 'waiting'] : ['closed']),
      read_at === null && 'unread',
      titleCaseKey(request_type).toLowerCase(),
      titleCaseKey(status).toLowerCase(),
    ],
    on: request.created_at,
    needs:
      isOpen && (isUrgent || hasWaitedForADay(request))
        ? `Waiting for ${formatWaitingTime(request)}.`
        : null,
    facts: {
      From: request.client_name || 'Somebody',
      Phone: request.client_phone,
      Email: request.client_email,
      Preferred: request.preferred_date,
    },
    text: description,
    next: isOpen
      ? 'I can reply (“answer that we come on Friday”), turn it into a lead, or mark it as resolved.'
      : null,
  }
}

/**
 * Ends the actions that change a request: the first event opens the panel, the second names the
 * changed request. Entry ids can be of another type, so the id is converted to a number.
 */
const createRequestChangedAnswer = (turn: Turn, id: Entry['id'], text: string) => ({
  text,
  events: [
    createOpenPanelEvent(turn, 'service_requests'),
    createResourceChangedEvent('service_requests', Number(id)),
  ],
})
