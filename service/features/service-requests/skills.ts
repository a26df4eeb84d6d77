/*
 * Lets the assistant answer sentences about requests and calls. Each skill pairs a pattern with a
 * function that narrows a topic to the matching entries, hands one entry on to an action, or
 * changes the user's phone status. Filtering reuses `REQUESTS` and `CALLS`, so entries look the
 * same as in other answers, and the phone status goes through the settings feature and its
 * revision check.
 */
import type { Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import { answerHowToQuestion } from '../../assistant/guide.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { performRequestedAction, answerWithEntryList } from '../../assistant/answerAboutEntries.ts'
import { containsWords } from '../../assistant/words.ts'
import serviceRequests from './requests.ts'
import requestSettings from './settings.ts'
import { CALLS, hasWaitedForADay, REQUESTS } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Which requests have been waiting for more than a day?',
    pattern: /\b(?:requests|who)\b.*\bwait\w*\b.*\bday\b/i,
    answer(turn) {
      // Null declines the sentence, here because it concerns an external service.
      if (isAboutExternalService(turn.text)) return null
      const requests = turn.world.use(serviceRequests)
      const waiting = {
        ...REQUESTS,
        called: 'requests that have been waiting for more than a day',
        // Entries don't contain the request itself, so each one is looked up by its id to work out
        // its age.
        entries: () =>
          REQUESTS.entries(turn.world).filter(({ id }) => hasWaitedForADay(requests.get(id))),
      }
      return answerWithEntryList(turn, waiting, parseUserRequest('requests'))
    },
  },
  {
    example: 'I’m away, take messages for my calls',
    pattern: /^i[’']?(?:m| am) (?:away|out|busy|not available)\b.*\bcalls?\b/i,
    answer: (turn) => setAwayFromPhone(turn, true),
  },
  {
    pattern: /^i[’']?(?:m| am) (?:back|available|reachable)\b.*\bcalls?\b/i,
    answer: (turn) => setAwayFromPhone(turn, false),
  },
  {
    example: 'Answer Joan Milton that we can come on Friday',
    pattern: /^(?:answer|reply to|respond to) (\S+(?: \S+?)??),? (?:that|with|:) .+$/i,
    // The pattern takes one word as the name, and a second one only if needed: the example gives
    // “Joan Milton”. Closed requests are passed over, and among several matches the first in the
    // topic's order wins, so urgent ones precede older ones. Without a match the skill returns
    // null.
    answer(turn, name = '') {
      const entry = REQUESTS.entries(turn.world).find(
        ({ is = [], facts }) => is.includes('open') && containsWords(String(facts?.['From']), name),
      )
      return entry
        ? performRequestedAction(turn, REQUESTS, entry, parseUserRequest(turn.text))
        : null
    },
  },
  {
    example: 'Who do I need to call back today?',
    pattern:
      /^(?:call back list|who(?:m)? (?:should|do|must) (?:i|we) (?:(?:have|need) to )?call back)\b/i,
    answer(turn) {
      // Computed once, before the answer is built, so that `entries` returns the same list however
      // often it's called.
      const entries = CALLS.entries(turn.world).filter(({ is = [] }) => is.includes('open'))
      const open = { ...CALLS, called: 'calls to answer', entries: () => entries }
      return answerWithEntryList(turn, open, parseUserRequest('calls'))
    },
  },
  {
    pattern: /\bset up (?:our |the |my )?phone (?:support|agent)\b/i,
    answer: (turn) => answerHowToQuestion(turn, 'how does the phone agent work'),
  },
]
export default skills

/**
 * Reads the revision right before sending it back, with nothing in between that could change it,
 * so the conflict check passes. The status is saved even if the company has no phone agent; only
 * the reply differs.
 */
function setAwayFromPhone(turn: Turn, away: boolean) {
  const { getAvailability, changePresence } = turn.world.use(requestSettings)
  const { revision, phone_agent_enabled: hasAgent } = getAvailability()
  changePresence({ away, revision })
  const text = describePhoneAvailability(away, hasAgent)
  return { text, events: [createOpenPanelEvent(turn, 'service_requests')] }
}

/**
 * The missing number is checked first, since promising to take or forward calls would be untrue
 * without one.
 */
function describePhoneAvailability(away: boolean, hasPhoneAgent: boolean): string {
  if (!hasPhoneAgent)
    return 'Your company doesn’t have a number for the Phone Agent yet. You can get one in the Service Requests settings.'
  return away
    ? 'The Phone Agent will take messages for you. Say “I’m available for calls again” when you’re back.'
    : 'The Phone Agent is forwarding your calls again.'
}
