/*
 * Describes the rows and cards for operations, marketing, finance and commerce. Each area has a
 * table of tools, and the section's `actions` decide which of those tools become buttons or link
 * targets. The numbers and texts are shown whether or not the user can open the matching tool, so
 * a missing permission removes a link and not the information. The selectors only compute values
 * from the section data and the given time, and they keep no state between calls.
 */
import { formatMoney } from '../../../../lib/money.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { Actions } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import {
  formatAppointmentDateTime,
  joinWithMiddleDots,
  replaceUnderscores,
  formatRelativeTime,
} from '../../labels.ts'
import type { CardButton, CardData, Line, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

/**
 * The tools that a module links to. The section's `actions` says which of them the user can open, by
 * the same keys. `panel` is the name that the dashboard uses for the tool's panel.
 */
type Tools = Readonly<Record<string, { label: string; panel: string }>>

/**
 * The order of the entries is the order of the card's buttons, because `getToolButtons` walks
 * through the table from top to bottom. Rows don't use this order; they pass their own list of
 * preferred tools.
 */
const OPERATIONS: Tools = {
  projects: { label: 'Projects', panel: 'projects' },
  client_companies: { label: 'Client Companies', panel: 'clientCompanies' },
  service_requests: { label: 'Service Requests', panel: 'serviceRequests' },
  meeting_notes: { label: 'Meeting Notes', panel: 'meetingNotes' },
  time_tracking: { label: 'Time', panel: 'timeTracking' },
  workflows: { label: 'Workflows', panel: 'workflows' },
}
const MARKETING: Tools = {
  campaigns: { label: 'Campaigns', panel: 'campaigns' },
  newsletters: { label: 'Newsletters', panel: 'newsletters' },
  website_manager: { label: 'Website Manager', panel: 'websiteManager' },
  website_chats: { label: 'Website Chats', panel: 'websiteChats' },
}
const FINANCE: Tools = {
  expense_tracker: { label: 'Expense Tracker', panel: 'budget' },
  finance_desk: { label: 'Finance Desk', panel: 'financeDesk' },
}
const COMMERCE: Tools = {
  commerce_desk: { label: 'Commerce Desk', panel: 'commerceDesk' },
  purchasing: { label: 'Purchasing', panel: 'supplies' },
}

/**
 * The key must exist in the given table. The `!` only silences the type check, so a misspelled key
 * that `actions` allows would throw when `panel` is read. A tool that isn't allowed gives
 * undefined before the table is touched.
 */
const getToolLinkTarget = (tools: Tools, tool: string, actions: Actions): LinkTarget | undefined =>
  actions[tool] ? { panel: tools[tool]!.panel } : undefined

/**
 * Returns a link to the first of these tools that the user can open, or else to the dashboard's
 * configuration.
 */
const findFirstToolLinkTarget = (
  tools: Tools,
  order: readonly string[],
  actions: Actions,
): LinkTarget =>
  order.map((tool) => getToolLinkTarget(tools, tool, actions)).find(Boolean) ?? 'configure'

/**
 * `flatMap` drops a tool by returning an empty array for it, so the result holds only tools that
 * the user can open and may be empty.
 */
const getToolButtons = (tools: Tools, actions: Actions): CardButton[] =>
  Object.entries(tools).flatMap(([tool, { label, panel }], index) =>
    actions[tool] ? [{ label, target: { panel }, quiet: index > 0 }] : [],
  )

const formatMoneyWithoutCents = (amount: number) => formatMoney(amount, { wholeUnits: true })

/** Removes `false` and `null`, so that optional lines can be written as `condition && line`. */
const removeMissingLines = (...lines: (Line | false | null)[]) =>
  lines.filter((line) => line !== false && line !== null)

export const selectOperationsRow: Selector<RowData> = (getSection) => {
  // The label follows the user's access: active projects if Projects can be opened, and open
  // Service Requests if not. The detail and the urgency use all the numbers in both cases. The
  // row's target tries three of the six tools, so a user who can open only Workflows is sent to
  // the configuration, although the card still has a Workflows button.
  const { actions, projects, service_requests, meetings, time } = getSection('executive_operations')
  return {
    label: actions['projects']
      ? formatCountWithNoun(projects.active, 'active project')
      : formatCountWithNoun(service_requests.open, 'open Service Request'),
    detail: `${projects.due_soon} due soon · ${meetings.total} saved meetings · ${time.hours_7_days} hrs logged in 7 days`,
    urgent: projects.due_soon > 0 || service_requests.unread > 0,
    target: findFirstToolLinkTarget(
      OPERATIONS,
      ['projects', 'service_requests', 'meeting_notes'],
      actions,
    ),
  }
}

export const selectOperationsCard: Selector<CardData> = (getSection) => {
  const {
    actions,
    projects,
    service_requests,
    meetings: { latest },
    time,
    client_companies: companies,
  } = getSection('executive_operations')
  // Up to three lines, each with its own condition: projects due soon, the latest meeting and the
  // client companies. The ids are fixed words because each line occurs at most once. A line stays
  // in place without a target if its tool can't be opened. The comparison with `true` turns a
  // missing action into `false`; a bare undefined would not be removed by `removeMissingLines`,
  // which filters out only `false` and `null`.
  return {
    tiles: [
      { label: 'Active projects', value: projects.active },
      { label: 'Open requests', value: service_requests.open },
      { label: 'Hours · 7 days', value: time.hours_7_days },
    ],
    groups: [
      {
        lines: removeMissingLines(
          projects.due_soon > 0 && {
            id: 'due',
            title: `${formatCountWithNoun(projects.due_soon, 'project')} due within 14 days`,
            detail: `${projects.on_hold} currently on hold`,
            target: getToolLinkTarget(OPERATIONS, 'projects', actions),
          },
          latest && {
            id: 'meeting',
            title: latest.title,
            detail: joinWithMiddleDots(
              replaceUnderscores(latest.status),
              formatAppointmentDateTime(latest.meeting_date),
            ),
            target: getToolLinkTarget(OPERATIONS, 'meeting_notes', actions),
          },
          actions['client_companies'] === true && {
            id: 'companies',
            title: formatCountWithNoun(companies, 'client company', 'client companies'),
            detail: 'Internal company remains under My Company',
            target: getToolLinkTarget(OPERATIONS, 'client_companies', actions),
          },
        ),
      },
    ],
    buttons: getToolButtons(OPERATIONS, actions),
  }
}

export const selectMarketingRow: Selector<RowData> = (getSection) => {
  // Urgency comes from newsletters and website quote requests and not from campaigns, so a row
  // that says 0 active campaigns can still be urgent. The target prefers website chats to the
  // website manager, which is the reverse of their order in the table.
  const { actions, campaigns, newsletters, website_chats: chats } = getSection('marketing')
  return {
    label: formatCountWithNoun(campaigns.active, 'active campaign'),
    detail: `${campaigns.planning} planning/ready · ${newsletters.active_programs} newsletter programs · ${chats.active} active website chats`,
    urgent: newsletters.needs_attention > 0 || chats.quote_requests > 0,
    target: findFirstToolLinkTarget(
      MARKETING,
      ['campaigns', 'newsletters', 'website_chats', 'website_manager'],
      actions,
    ),
  }
}

export const selectMarketingCard: Selector<CardData> = (getSection) => {
  const { actions, campaigns, newsletters, website_chats: chats } = getSection('marketing')
  // Each line appears only for a count above zero, so a quiet week can leave the group without
  // lines while the tiles still show their zeros. The campaign line counts those in planning,
  // whereas the tile counts the active ones.
  return {
    tiles: [
      { label: 'Active campaigns', value: campaigns.active },
      { label: 'Newsletter programs', value: newsletters.active_programs },
      { label: 'Website chats', value: chats.active },
    ],
    groups: [
      {
        lines: removeMissingLines(
          newsletters.needs_attention > 0 && {
            id: 'newsletters',
            title: `${formatCountWithNoun(newsletters.needs_attention, 'newsletter item')} need attention`,
            detail: 'Open the existing Newsletter Programs desk',
            target: getToolLinkTarget(MARKETING, 'newsletters', actions),
          },
          chats.quote_requests > 0 && {
            id: 'chats',
            title: formatCountWithNoun(chats.quote_requests, 'website quote request'),
            detail: 'Open existing Website Chats',
            target: getToolLinkTarget(MARKETING, 'website_chats', actions),
          },
          campaigns.planning > 0 && {
            id: 'campaigns',
            title: `${formatCountWithNoun(campaigns.planning, 'campaign')} planning or ready`,
            detail: `${campaigns.total} total current campaigns`,
            target: getToolLinkTarget(MARKETING, 'campaigns', actions),
          },
        ),
      },
    ],
    buttons: getToolButtons(MARKETING, actions),
  }
}

export const selectFinanceRow: Selector<RowData> = (getSection) => {
  // The row tries Finance Desk before Expense Tracker, although the card's buttons list them the
  // other way round. Open Finance Desk items alone don't make the row urgent; it takes an expense
  // to review or an item that is failed or uncertain.
  const { actions, expenses, finance_attention: attention } = getSection('finance')
  return {
    label: `${formatMoneyWithoutCents(expenses.month_expenses)} spent this month`,
    detail: `${formatMoneyWithoutCents(expenses.month_income)} income · ${expenses.needs_review} Expense Tracker items need review · ${attention.open} Finance Desk items`,
    urgent: expenses.needs_review > 0 || attention.failed_or_uncertain > 0,
    target: findFirstToolLinkTarget(FINANCE, ['finance_desk', 'expense_tracker'], actions),
  }
}

export interface FinanceData extends CardData {
  /**
   * `total` is already formatted for display. `share` is a bar width in percent of the largest
   * category, not of the sum, so the shares don't add up to 100. It lies between 4 and 100.
   */
  categories: { name: string; total: string; share: number }[]
  /** Notice that says how many expenses need a review. Empty if there are none. */
  reviewNotice: string
}

export const selectFinanceCard: Selector<FinanceData> = (getSection) => {
  const { actions, expenses, finance_attention: attention } = getSection('finance')
  const { top_categories: categories, needs_review } = expenses
  // The 1 gives `Math.max` a sensible result for an empty list, where it would otherwise return
  // -Infinity, and prevents a division by zero when all totals are 0. With totals of 500, 250 and
  // 5, the largest is 500 and the shares are 100, 50 and 4, because the last one rounds to 1 and
  // is raised to the minimum.
  const largest = Math.max(1, ...categories.map(({ total }) => total))
  // An empty `latest_title` means that there is no item to show, and the group then has no lines.
  // The review notice is a separate text and doesn't depend on that item.
  return {
    tiles: [
      { label: 'Month expenses', value: formatMoneyWithoutCents(expenses.month_expenses) },
      { label: 'Month income', value: formatMoneyWithoutCents(expenses.month_income) },
      { label: 'Finance attention', value: attention.open },
    ],
    categories: categories.map(({ name, total }) => ({
      name,
      total: formatMoneyWithoutCents(total),
      // Keep every bar wide enough to be visible.
      share: Math.max(4, Math.round((100 * total) / largest)),
    })),
    reviewNotice:
      needs_review > 0
        ? `${formatCountWithNoun(needs_review, 'Expense Tracker item')} need review.`
        : '',
    groups: [
      {
        lines: removeMissingLines(
          attention.latest_title !== '' && {
            id: 'latest',
            title: attention.latest_title,
            detail: `${attention.failed_or_uncertain} failed or uncertain`,
            target: getToolLinkTarget(FINANCE, 'finance_desk', actions),
          },
        ),
      },
    ],
    buttons: getToolButtons(FINANCE, actions),
  }
}

export const selectCommerceRow: Selector<RowData> = (getSection) => {
  const { actions, purchasing, connected_vendors: vendors } = getSection('commerce')
  // With no vendors this is an empty string, which lets the `||` in the detail choose the sentence
  // about missing stores.
  const stores = vendors.map(({ name }) => name).join(', ')
  // One store that needs attention is enough to make the row urgent, even with no urgent purchase.
  return {
    label: formatCountWithNoun(purchasing.pending, 'pending purchase request'),
    detail: `${purchasing.urgent} urgent · ${formatMoneyWithoutCents(purchasing.estimated_total)} estimated · ${stores || 'No Commerce store connected'}`,
    urgent: purchasing.urgent > 0 || vendors.some(({ needs_attention }) => needs_attention),
    target: findFirstToolLinkTarget(COMMERCE, ['commerce_desk', 'purchasing'], actions),
  }
}

export const selectCommerceCard: Selector<CardData> = (getSection, now) => {
  const { actions, purchasing, connected_vendors: vendors } = getSection('commerce')
  // Unlike the other cards here, this one has an `empty` text, which is set only when no vendor is
  // connected. The purchase tiles don't depend on vendors and are filled in either way.
  return {
    tiles: [
      { label: 'Pending purchases', value: purchasing.pending },
      { label: 'Urgent', value: purchasing.urgent },
      { label: 'Estimated', value: formatMoneyWithoutCents(purchasing.estimated_total) },
    ],
    groups: [
      {
        heading: 'Commerce connections',
        lines: vendors.map(({ vendor_key, name, needs_attention, last_synced_at }) => {
          // Used only for a healthy connection: if the store needs attention, that message
          // replaces the sync time. If there is no time to show, the `&&` passes on the empty
          // value instead of a text that ends after `last synced`.
          const synced = formatRelativeTime(last_synced_at, now)
          return {
            id: vendor_key || name,
            title: name,
            detail: needs_attention
              ? 'Connection needs attention'
              : joinWithMiddleDots('Connected', synced && `last synced ${synced}`),
            target: { panel: 'commerceDesk' },
          }
        }),
      },
    ],
    empty:
      vendors.length > 0
        ? undefined
        : 'No Commerce store is connected. Opening Commerce Desk does the current provider reads; this Dashboard does not refresh stores in the background.',
    buttons: getToolButtons(COMMERCE, actions),
  }
}
