/*
 * Turns the business sections of the dashboard data into plain descriptions of rows and cards:
 * routines, contacts, sales, leads and market research. Each selector reads its section through
 * `getSection` and returns texts, counts, link targets and buttons, without rendering or loading
 * anything itself. Row selectors sum a section up in one label and one detail, while card
 * selectors list a few records with tiles or buttons. Selectors that show relative times take
 * `now` as an argument instead of reading the clock.
 */
import { formatMoney, type Amount } from '../../../../lib/money.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { leadDisplayName, leadStageLabel } from '../../../../panels/lead-tracker/index.ts'
import type { ResearchDocument } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import {
  joinWithMiddleDots,
  replaceUnderscores,
  formatRelativeTime,
  prefixWithName,
} from '../../labels.ts'
import type { CardButton, CardData, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'
import { describeRoutineResult, NEEDS_ATTENTION } from './routineFinding.ts'

const CONTACTS: LinkTarget = { panel: 'contacts' }
const LEADS: LinkTarget = { panel: 'leadTracker' }
export const OPEN_LEADS: CardButton = { label: 'Open Lead Tracker', target: LEADS }
const QUOTES: LinkTarget = { panel: 'serviceRequestQuotes' }

export const selectRoutinesRow: Selector<RowData> = (getSection) => {
  const { findings, pinned } = getSection('routines')
  const [first] = findings
  // With no results, the row falls back to the number of pinned shortcuts and opens the list of
  // Routines instead of the results.
  if (!first)
    return {
      label: 'Routines',
      detail: `${formatCountWithNoun(pinned.length, 'Run Now shortcut')} pinned`,
      target: { panel: 'routinesList' },
    }
  // Only the first result is described, and it alone decides whether the row is urgent. A later
  // result that needs attention changes the count in the label but not the urgency.
  const { label, excerpt } = describeRoutineResult(first)
  return {
    label: formatCountWithNoun(findings.length, 'recent Routine result'),
    detail: `${first.routine_name}: ${label} · ${excerpt}`,
    urgent: label === NEEDS_ATTENTION,
    target: { panel: 'routineFindings' },
  }
}

const hasAttentionStatus = ({ status }: { status: string }) => status === 'needs_attention'

export const selectContactsRow: Selector<RowData> = (getSection) => {
  const { stats, crm_connections: connections } = getSection('contacts_crm')
  // Each connection becomes one text with its name and its status. With no connections the joined
  // text is empty, and the `||` below then puts the sentence about missing connections in its
  // place.
  const states = connections.map(({ name, status }) =>
    prefixWithName(name, replaceUnderscores(status)),
  )
  return {
    label: formatCountWithNoun(stats.total, 'visible contact'),
    detail: joinWithMiddleDots(
      `${stats.lead} leads · ${stats.client} clients`,
      joinWithMiddleDots(...states) || 'No external CRM connection is currently active',
    ),
    urgent: connections.some(hasAttentionStatus),
    target: CONTACTS,
  }
}

/**
 * Only these two states have a text of their own. For any other status the card shows the
 * connection's scope instead, so a new status needs an entry here only if users must be told about
 * it.
 */
const CONNECTION_STATES: Record<string, string> = {
  needs_attention: 'Connection needs attention',
  pending: 'Connection pending',
}

export const selectContactsCard: Selector<CardData> = (getSection) => {
  const { stats, crm_connections: connections } = getSection('contacts_crm')
  const target: LinkTarget = { panel: 'integrations' }
  // At most three connections are listed, but the `empty` text depends on the full list, so it
  // appears only when there are none. A connection without a key uses its position as the line's
  // id.
  return {
    tiles: [
      { label: 'Visible', value: stats.total },
      { label: 'Leads', value: stats.lead },
      { label: 'Clients', value: stats.client },
    ],
    groups: [
      {
        heading: 'Connected CRM owners',
        lines: connections.slice(0, 3).map(({ key, name, status, scope }, index) => ({
          id: key || index,
          title: name,
          detail: CONNECTION_STATES[status] ?? `${scope} connection`,
          target,
        })),
      },
    ],
    empty:
      connections.length > 0
        ? undefined
        : 'Contact Manager is ready. No external CRM connection is currently active.',
    buttons: [
      { label: 'Open Contacts', target: CONTACTS },
      { label: 'CRM Connections', target, quiet: true },
    ],
  }
}

/**
 * Gives `false` for a missing amount, so it can be passed to `joinWithMiddleDots` as an absent
 * part. The comparison with null matters: an amount of 0 is still formatted, while a plain
 * truthiness test would drop it.
 */
const formatAmountWithoutCents = (amount: Amount) =>
  amount != null && formatMoney(amount, { wholeUnits: true })

export const selectSalesRow: Selector<RowData> = (getSection) => {
  const { quote_requests, quotes, documents, contact_leads, actions } = getSection('sales')
  // The first quote, if there is one, supplies the detail. Otherwise the detail counts leads and
  // documents. The label and the urgency come from `quote_requests`, a separate number that
  // doesn't depend on the length of `quotes`.
  const [quote] = quotes
  return {
    label: formatCountWithNoun(quote_requests, 'open quote request'),
    detail: quote
      ? prefixWithName(
          quote.client_name,
          joinWithMiddleDots(quote.subject, replaceUnderscores(quote.status)),
        )
      : `${contact_leads} Contact Manager leads · ${formatCountWithNoun(documents.length, 'recent sales document')}`,
    urgent: quote_requests > 0,
    target: actions['service_requests'] ? QUOTES : CONTACTS,
  }
}

export const selectSalesCard: Selector<CardData> = (getSection) => {
  const section = getSection('sales')
  const { quotes, documents, actions } = section
  // Comes from the general `capabilities` section, not from `sales`. It only picks what the
  // proposal button starts, a full review or an attachment; the button itself is there in both
  // cases.
  const canReview = getSection('capabilities').full_document_review
  const estimateButtons: CardButton[] = [
    {
      label: 'Estimate in Chat',
      target: { write: 'Help me draft a one-off estimate in chat for ' },
      quiet: true,
    },
    { label: 'Estimate in Panel', target: { panel: 'estimatePanel' }, quiet: true },
  ]
  // Quotes and documents share one list of up to four lines, two of each, so their ids carry a
  // prefix that keeps quote 7 and document 7 apart. A document without a company passes an empty
  // `extra`. The buttons depend on `actions`: with neither action there are two, and with both
  // there are five, because the estimate action adds a pair.
  return {
    tiles: [
      { label: 'Leads', value: section.contact_leads },
      { label: 'Quote requests', value: section.quote_requests },
      { label: 'Clients', value: section.contact_clients },
    ],
    groups: [
      {
        lines: [
          ...quotes.slice(0, 2).map((quote) => ({
            id: `quote ${quote.id}`,
            title: prefixWithName(quote.client_name, quote.subject),
            detail: joinWithMiddleDots(
              replaceUnderscores(quote.status),
              quote.priority && `${quote.priority} priority`,
              formatAmountWithoutCents(quote.amount),
            ),
            target: { panel: 'serviceRequestQuote', id: quote.id },
          })),
          ...documents.slice(0, 2).map((document) => ({
            id: `document ${document.id}`,
            title: document.name,
            detail: joinWithMiddleDots(
              replaceUnderscores(document.type),
              replaceUnderscores(document.status),
              formatAmountWithoutCents(document.total_amount),
            ),
            target: {
              panel: 'companyDocument',
              id: document.id,
              extra: String(document.company_id ?? ''),
            },
          })),
        ],
      },
    ],
    empty:
      quotes.length + documents.length > 0
        ? undefined
        : 'No recent quote request or sales document is available yet.',
    buttons: [
      { label: 'Open Contacts', target: CONTACTS },
      ...(actions['service_requests']
        ? [{ label: 'Quote Requests', target: QUOTES, quiet: true }]
        : []),
      ...(actions['create_estimate'] ? estimateButtons : []),
      {
        label: 'Review a proposal',
        target: { file: canReview ? 'full_review' : 'attach' },
        quiet: true,
      },
    ],
  }
}

export const selectLeadsRow: Selector<RowData> = (getSection) => {
  const { recent, open, needs_attention } = getSection('lead_tracker')
  // The first lead is the example shown in the detail, with its stage and the number of open
  // leads. If `recent` is empty the detail says that there are no open leads, whatever `open`
  // holds.
  const [lead] = recent
  return {
    label: 'Lead Tracker',
    detail: lead
      ? joinWithMiddleDots(leadDisplayName(lead), leadStageLabel(lead.stage), `${open} open`)
      : 'No open leads',
    urgent: needs_attention > 0,
  }
}

export const selectMarketRow: Selector<RowData> = (getSection, now) => {
  const { lead_searches: leads, competitor_searches: competitors } =
    getSection('market_intelligence')
  // A lead search is preferred even if a competitor search was updated later; the competitor
  // search is used only when there are no lead searches. The chosen search supplies both the
  // detail and the target, while the label counts lead searches only.
  const search = leads[0] ?? competitors[0]
  const updated = formatRelativeTime(search?.updated_at, now)
  return {
    label: formatCountWithNoun(leads.length, 'recent lead list'),
    detail: search
      ? joinWithMiddleDots(
          search.title,
          formatCountWithNoun(search.rows_found, 'result'),
          updated && `updated ${updated}`,
        )
      : 'Search companies and reopen saved Market Intelligence research',
    target: search ? { panel: 'marketIntelJob', id: search.id } : { panel: 'marketIntel' },
  }
}

export const selectMarketCard: Selector<CardData> = (getSection, now) => {
  const section = getSection('market_intelligence')
  const { lead_searches: leads, competitor_searches: competitors, research_documents } = section
  // Gives up to five lines in a fixed order: two lead searches, one competitor search and two
  // research documents. They are not sorted together by date. Documents have their kind in the id,
  // so that a document and a search with the same number stay distinct.
  const lines = [
    ...leads.slice(0, 2).map((search) => ({
      id: search.id,
      title: search.title,
      detail: joinWithMiddleDots(
        formatCountWithNoun(search.rows_found, 'lead'),
        `${search.results_enriched} enriched`,
        formatRelativeTime(search.updated_at, now),
      ),
      target: { panel: 'marketIntelJob', id: search.id },
    })),
    ...competitors.slice(0, 1).map((search) => ({
      id: search.id,
      title: search.title,
      detail: joinWithMiddleDots(
        'Competitor research',
        formatCountWithNoun(search.rows_found, 'result'),
        formatRelativeTime(search.updated_at, now),
      ),
      target: { panel: 'marketIntelJob', id: search.id },
    })),
    ...research_documents.slice(0, 2).map((document) => ({
      id: `${document.kind} ${document.id}`,
      title: document.title,
      detail: joinWithMiddleDots(document.detail, formatRelativeTime(document.updated_at, now)),
      target: getResearchLinkTarget(document),
    })),
  ]
  // The test uses the finished lines, so a single record from any of the three sources is enough
  // to hide the `empty` text.
  return {
    groups: [{ lines }],
    empty: lines.length > 0 ? undefined : 'No saved Market Intelligence research is available yet.',
    buttons: [{ label: 'Open Market Intelligence', target: { panel: 'marketIntel' } }],
  }
}

/**
 * Returns what opens when the user clicks a research document. A business plan opens its
 * conversation.
 */
function getResearchLinkTarget({ id, kind, thread_id }: ResearchDocument): LinkTarget {
  // A business plan without a conversation continues below and opens in the research panel, like
  // other documents.
  if (kind === 'business_plan' && thread_id) return { conversation: thread_id }
  // Ids that aren't numbers are left out of the target, and the panel then gets only the kind in
  // `extra`. For example, a location report with id 12 opens `marketIntelReport` with 12, while
  // one with a text id opens `marketIntelResearch` without an id.
  const numericId = typeof id === 'number' ? id : undefined
  const isReport = kind === 'location_report' && numericId !== undefined
  return {
    panel: isReport ? 'marketIntelReport' : 'marketIntelResearch',
    id: numericId,
    extra: kind,
  }
}
