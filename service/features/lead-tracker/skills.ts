/*
 * Answers requests about leads as a whole, while the topic in topics.ts handles what is done to
 * one lead. The capture groups of a pattern arrive as the arguments after the turn. Two skills add
 * a lead through one shared function; the others choose a set of leads and hand it to the list
 * answer or the CRM proposal.
 */
import { dateFromNow } from '../../company/dates.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { parseAmount } from '../../company/numbers.ts'
import { answerWithEntryList } from '../../assistant/answerAboutEntries.ts'
import leadTracker, { isOpen } from './leads.ts'
import { LEADS, getCompanyLeads, proposeSendingLeadsToCrm } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Add a lead: Garden shed roof',
    pattern:
      /^(?:add|create|make|new)(?: an?| another)?(?: new)? lead\b[:,]?(?: for)? (?!(?:(?:out )?of|from) )(.+)$/i,
    // The lookahead in the pattern turns down titles that begin with "of", "out of" or "from", so
    // "add a lead from…" isn't stored as a lead with that title.
    answer: (turn, title = '') => addLeadAndBuildAnswer(turn, title),
  },
  {
    pattern:
      /^(?:add|make|save) (?!this|that|it\b)(.+?)(?: as)? an? (?:new )?lead(?: worth \$ ?([\d,.]*\d))?$/i,
    // "Save Hill barn as a lead worth $4,500" gives the title "Hill barn" and the worth "4,500".
    // Without an amount the value is null, meaning unknown, and nothing is parsed.
    answer: (turn, title = '', worth = '') =>
      addLeadAndBuildAnswer(turn, title, worth ? parseAmount(worth) : null),
  },
  {
    example: 'Which leads haven’t been called this week?',
    pattern:
      /^(?:which|what|show|list|find|are|any)\b.*\bleads\b.*\b(?:not|nobody|no one|haven[’']t)\b/i,
    answer(turn) {
      // Without a date range in the question, the limit is seven days ago.
      const since = parseDateRange(turn.text)?.from ?? dateFromNow(-7)
      const { leads } = turn.world.use(leadTracker)
      const quiet = {
        ...LEADS,
        called: 'open leads that no one has contacted since then',
        entries: () =>
          LEADS.entries(turn.world).filter(({ id, changed: at }) => {
            // The last change stands in for the last contact, so an edit also counts. Dates are
            // compared as text, and a lead without one becomes "", which sorts first and is
            // therefore listed.
            return isOpen(leads.get(id)) && (at ?? '') < since
          }),
      }
      // Passes a plain request for leads because the entries are already filtered by date above.
      return answerWithEntryList(turn, quiet, parseUserRequest('leads'))
    },
  },
  {
    example: 'Send my open leads to JobNimbus',
    pattern: /\b(?:send|export)\b.*\bleads\b.*\b(?:crm|jobnimbus|hubspot|zoho)\b/i,
    answer: (turn) =>
      proposeSendingLeadsToCrm(turn, getCompanyLeads(turn.world).filter(isOpen), turn.text),
  },
  {
    pattern: /\bnext follow-ups?\b/i,
    answer: (turn) => answerWithEntryList(turn, LEADS, parseUserRequest('leads that are due')),
  },
]
export default skills

function addLeadAndBuildAnswer(
  turn: Parameters<Skill['answer']>[0],
  title: string,
  deal_value: number | null = null,
) {
  const { id } = turn.world.use(leadTracker).leads.add({ title, deal_value })
  return {
    steps: ['Adding a lead…'],
    text: `“${title}” is in your Lead Tracker.`,
    events: [
      createOpenPanelEvent(turn, 'lead_tracker'),
      createResourceChangedEvent('lead_tracker', id),
    ],
  }
}
