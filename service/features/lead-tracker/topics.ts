/*
 * Describes leads to the assistant: how to recognize them in a sentence, how to list them, and
 * what can be done to one. Entries come from the lead tracker through getCompanyLeads and
 * toLeadEntry. An action receives the chosen entry, but reads the full lead again by its id, since
 * an entry holds just a summary. Changes to a lead go through changeLeadAndAnswer, which also
 * builds the reply and its events. Sending to a CRM takes two steps: a proposal first, then the
 * sending in the callback of its question.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import { formatDate } from '../../../src/lib/time.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { createLetter } from '../../assistant/letter.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { describeEntry } from '../../assistant/answerAboutEntries.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { createWordMatcher, containsWords } from '../../assistant/words.ts'
import type { World } from '../../world/world.ts'
import { showDraftAndOfferToSave } from '../email/writing.ts'
import leadTracker, { isFollowUpDue, isOpen, STAGES, type Crm, type Lead } from './leads.ts'

/**
 * Built from STAGES so that a new stage is understood without editing the pattern. The greedy
 * middle part makes the last stage in the sentence win: "move it from quoted to won" captures
 * "won".
 */
const STAGE = new RegExp(`\\b(?:mark|move|set|put)\\b.*\\b(${STAGES.join('|')})\\b`, 'i')

export const LEADS: Topic = {
  called: 'leads',
  pattern:
    /\bleads\b|\b(?:an?|the|this|my|new|tracker) lead\b|\blead (?:as|tracker|\d+)\b|\bpipeline\b|\bto “quoted”/i,
  states: ['due', 'open', 'website', ...STAGES],
  panel: 'lead_tracker',
  example: 'Which leads are due for a follow-up?',
  // Puts leads with a due follow-up first. The sort is stable, so within both groups the order
  // from the tracker stays.
  entries: (world) =>
    getCompanyLeads(world)
      .toSorted((a, b) => Number(isFollowUpDue(b)) - Number(isFollowUpDue(a)))
      .map(toLeadEntry),
  acts: [
    {
      pattern: /\bplan the next step\b/i,
      answer: (turn, entry) => describeEntry(turn, LEADS, entry),
    },
    {
      pattern: /\bsend\b.*\b(?:crm|jobnimbus|hubspot|zoho)\b/i,
      answer(turn, { id }, { sentence }) {
        const isNamed = createWordMatcher(sentence)
        // Ids named in the sentence, such as "lead 12", take precedence and can be several. The
        // entry the action was called for is used when none is named.
        const namedLeads = getCompanyLeads(turn.world).filter((lead) => isNamed(`lead ${lead.id}`))
        const { leads } = turn.world.use(leadTracker)
        return proposeSendingLeadsToCrm(
          turn,
          namedLeads.length > 0 ? namedLeads : [leads.get(id)],
          sentence,
        )
      },
    },
    {
      pattern: STAGE,
      answer(turn, { id }, { sentence }) {
        // The pattern ignores case but stages are lower case, so "Won" has to be converted before
        // it is stored.
        const stage = STAGE.exec(sentence)?.[1]?.toLowerCase() as Lead['stage']
        // Moving a lead to any stage but won or lost clears the closing date, so a reopened lead
        // doesn't keep an old one.
        const closed_at = ['won', 'lost'].includes(stage) ? new Date().toISOString() : null
        return changeLeadAndAnswer(turn, id, `is marked as “${stage}”.`, { stage, closed_at })
      },
    },
    {
      pattern: /^(?:archive|put away)\b/i,
      answer: (turn, { id }) =>
        changeLeadAndAnswer(
          turn,
          id,
          'is archived. You can restore it from the archive.',
          undefined,
          'archive',
        ),
    },
    {
      pattern: /^(?:delete|remove)\b/i,
      answer: (turn, { id }) =>
        changeLeadAndAnswer(
          turn,
          id,
          'is in the trash. You can restore it from there.',
          undefined,
          'trash',
        ),
    },
    {
      pattern: /\b(?:note|comment)\b.*?: ./i,
      answer(turn, { id }, { sentence }) {
        const { notes } = turn.world.use(leadTracker).leads.get(id)
        // Takes everything after the first colon and space: "add a note: call: Monday" gives
        // "call: Monday".
        const note = sentence.slice(sentence.indexOf(': ') + 2)
        // Appends to the existing notes with a blank line between. Filtering out empty notes keeps
        // the first note from starting with that blank line.
        return changeLeadAndAnswer(turn, id, `now has the note “${note}”.`, {
          notes: [notes, note].filter(Boolean).join('\n\n'),
        })
      },
    },
    {
      pattern: /\b(?:write|draft|prepare)\b.*\b(?:follow-up|message|reminder|e?mail|letter)\b/i,
      answer(turn, { id, title }) {
        const { contact_name, email } = turn.world.use(leadTracker).leads.get(id)
        return showDraftAndOfferToSave(turn, {
          to: [contact_name, email].filter(Boolean).join(', ') || '[name]',
          subject: title,
          text: createLetter(
            contact_name || '[name]',
            `I’m writing about “${title}”. Do you have any questions we can answer?\n\nWe’re happy to stop by or call at a time that works for you.`,
          ),
        })
      },
    },
  ],
}

export const topics: readonly Topic[] = [LEADS]

/** Returns the leads that the signed-in user can see. */
export const getCompanyLeads = (world: World): Lead[] =>
  world.use(leadTracker).findLeads(new URLSearchParams({ scope: 'company', view: 'all' }))

/** Shows which of these leads can be sent to a CRM, and asks whether to send them. */
export function proposeSendingLeadsToCrm(
  turn: Turn,
  leads: readonly Lead[],
  userRequest: string,
): Answer {
  const { getCrms, sendToCrm: send } = turn.world.use(leadTracker)
  const crms = getCrms()
  const asked = /\b(?:jobnimbus|hubspot|zoho)\b/i.exec(userRequest)?.[0]
  // A CRM named by the user must be among the connected ones; another is never used in its place.
  // Without a name, the first connected CRM is taken.
  const crm = asked ? crms.find(({ provider }) => containsWords(asked, provider)) : crms[0]
  if (!crm)
    return {
      text: `${asked ? `${asked} isn’t` : 'No CRM is'} connected. You can fix that in Integrations.`,
      events: [createOpenPanelEvent(turn, 'integrations')],
    }
  // Leads that can't be sent stay in the list with their reason, so the user sees why the two
  // counts differ.
  const all = leads.map((lead) => ({ lead, lacks: getReasonLeadCannotBeSent(lead, crm) }))
  const ready = all.filter(({ lacks }) => !lacks).map(({ lead }) => lead)
  const rows = all.map(({ lead, lacks }) => {
    const { title, contact_name, company, email, phone } = lead
    const fields = [contact_name, company, email, phone].filter(Boolean).join(', ')
    return `- **${title}**: ${lacks ?? fields}`
  })
  const shown = {
    text: `I can send ${ready.length} of ${all.length} to ${crm.provider} as new contacts:\n\n${rows.join('\n')}`,
    events: [createOpenPanelEvent(turn, 'lead_tracker')],
  }
  if (ready.length === 0) return shown
  // Sending happens inside this callback, so building the proposal changes nothing. It uses the
  // leads and the CRM picked above and doesn't check them again.
  return addYesNoQuestion(shown, `Should I send ${ready.length === 1 ? 'it' : 'them'}?`, () => {
    for (const lead of ready) send(lead.id, crm)
    const titles = ready.map(({ title }) => `“${title}”`).join(' and ')
    return {
      text: `${titles} ${ready.length === 1 ? 'is' : 'are'} now in ${crm.provider} and linked to your Lead Tracker.`,
      events: ready.map((lead) => createResourceChangedEvent('lead_tracker', lead.id)),
    }
  })
}

/** Returns why a lead can't be sent to the CRM, or null. */
function getReasonLeadCannotBeSent(
  { sources, contact_name, email, phone }: Lead,
  { key, provider }: Crm,
) {
  // A source counts when it belongs to this connection and has been verified. The sample canopy
  // lead is therefore already in JobNimbus, but can still be sent to HubSpot, where its
  // verified_at is null.
  if (sources.some((it) => it.connection_key === key && it.verified_at))
    return `is already in ${provider}`
  if (!contact_name) return 'doesn’t have a contact name'
  return email || phone ? null : 'doesn’t have an email address or a phone number'
}

/**
 * Applies one change to a lead and reports it. Archiving and trashing pass no changes and rely on
 * the action alone; in that case the changes key is left out of the mutation entirely.
 */
function changeLeadAndAnswer(
  turn: Turn,
  id: Entry['id'],
  resultText: string,
  changes?: Partial<Lead>,
  action = 'save',
): Answer {
  const { leads, mutateLead } = turn.world.use(leadTracker)
  // Reads the revision right before the mutation, which takes it as the expected one. The title is
  // also from before the change.
  const { id: lead_id, revision: expected_revision, title } = leads.get(id)
  mutateLead({ action, lead_id, expected_revision, ...(changes && { changes }) })
  return {
    text: `“${title}” ${resultText}`,
    events: [
      createOpenPanelEvent(turn, 'lead_tracker'),
      createResourceChangedEvent('lead_tracker', lead_id),
    ],
  }
}

function toLeadEntry(lead: Lead): Entry {
  const { id, title, stage, company, contact_name, email, phone, deal_value, currency } = lead
  const { next_action, follow_up_at, expected_close, updated_at, requirement, notes } = lead
  // A due lead has no date in "on", because the date moves into the sentence under "needs".
  // Otherwise the follow-up date is used, then the expected close. Money is given for open leads
  // alone, so won and lost ones don't add to it. An open lead at "quoted" is offered "won" as the
  // next step, and any other open lead "quoted".
  return {
    id,
    title,
    is: [
      stage,
      isFollowUpDue(lead) && 'due',
      isOpen(lead) && 'open',
      lead.source === 'website_chat' && 'website',
    ],
    on: isFollowUpDue(lead) ? null : (follow_up_at ?? expected_close),
    changed: updated_at,
    about: [company, email, phone],
    needs: isFollowUpDue(lead) ? `Its follow-up was due on ${formatDate(follow_up_at)}.` : null,
    money: deal_value === null || !isOpen(lead) ? null : { amount: deal_value, currency },
    facts: {
      Customer: contact_name || company,
      Worth: deal_value && formatMoney(deal_value, { currency, wholeUnits: true }),
      'Next step': next_action,
      Phone: phone,
    },
    text: [requirement, notes].filter(Boolean).join('\n\n'),
    next: isOpen(lead)
      ? `You can say “draft a follow-up”, “add a note: …”, or “mark it as ${stage === 'quoted' ? 'won' : 'quoted'}”.`
      : null,
  }
}
