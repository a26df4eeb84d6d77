import type { Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import { explainHowTo } from '../../assistant/guide.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import { readRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { performAction, answerWithEntryList } from '../../assistant/answerAboutEntries.ts'
import { mentions } from '../../assistant/words.ts'
import serviceRequests from './requests.ts'
import requestSettings from './settings.ts'
import { CALLS, hasWaitedForADay, REQUESTS } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Which requests have waited for more than a day?',
    pattern: /\b(?:requests|who)\b.*\bwait\w*\b.*\bday\b/i,
    answer(turn) {
      if (isAboutExternalService(turn.text)) return null
      const requests = turn.world.use(serviceRequests)
      const waiting = {
        ...REQUESTS,
        called: 'requests that have waited for more than a day',
        entries: () =>
          REQUESTS.entries(turn.world).filter(({ id }) => hasWaitedForADay(requests.get(id))),
      }
      return answerWithEntryList(turn, waiting, readRequest('requests'))
    },
  },
  {
    example: 'I’m away, take messages for my calls',
    pattern: /^i[’']?(?:m| am) (?:away|out|busy|not available)\b.*\bcalls?\b/i,
    answer: (turn) => setAway(turn, true),
  },
  {
    pattern: /^i[’']?(?:m| am) (?:back|available|reachable)\b.*\bcalls?\b/i,
    answer: (turn) => setAway(turn, false),
  },
  {
    example: 'Answer Joan Milton that we can come on Friday',
    pattern: /^(?:answer|reply to|respond to) (\S+(?: \S+?)??),? (?:that|with|:) .+$/i,
    answer(turn, name = '') {
      const entry = REQUESTS.entries(turn.world).find(
        ({ is = [], facts }) => is.includes('open') && mentions(String(facts?.['From']), name),
      )
      return entry ? performAction(turn, REQUESTS, entry, readRequest(turn.text)) : null
    },
  },
  {
    example: 'Whom should we call back?',
    pattern: /^(?:call back list|who(?:m)? (?:should|do|must) (?:i|we) call back)\b/i,
    answer(turn) {
      const entries = CALLS.entries(turn.world).filter(({ is = [] }) => is.includes('open'))
      const open = { ...CALLS, called: 'calls to answer', entries: () => entries }
      return answerWithEntryList(turn, open, readRequest('calls'))
    },
  },
  {
    pattern: /\bset up (?:our |the |my )?phone (?:support|agent)\b/i,
    answer: (turn) => explainHowTo(turn, 'how does the phone agent work'),
  },
]
export default skills

function setAway(turn: Turn, away: boolean) {
  const { getAvailability, changePresence } = turn.world.use(requestSettings)
  const { revision, phone_agent_enabled: hasAgent } = getAvailability()
  changePresence({ away, revision })
  const text = describePresence(away, hasAgent)
  return { text, events: [createOpenPanelEvent(turn, 'service_requests')] }
}

function describePresence(away: boolean, hasAgent: boolean): string {
  if (!hasAgent)
    return 'Your company doesn’t have a number for the Phone Agent yet. You can get one in the Service Requests settings.'
  return away
    ? 'The Phone Agent takes messages for you. Say “I’m available for calls again” when you’re back.'
    : 'The Phone Agent is forwarding your calls again.'
}
