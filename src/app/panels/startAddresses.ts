/*
 * Turns a URL's query parameters into panels, or a dialog, to open. `openingsIn` runs each reader
 * in the table with the user's role, then adds registered panels that are found by the name of a
 * parameter set to 1. `introductionIn` and `reviewIn` read parameters outside that table. The
 * functions only return what to open and leave the opening to their callers.
 */
import type { StatusNotice } from '../../kit/panels/index.ts'
import { providerSignIn } from '../../lib/providerSignIn.ts'
import type { Role } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import {
  findPanelByName,
  MY_COMPANY,
  MY_PROJECTS,
  type Opening,
  type Destination,
} from './destinations.ts'

/** Reads from the URL's parameters which panel to open. */
type StartAddress = (query: URLSearchParams, role: Role) => Opening | null

/**
 * Parameters that a panel's registration can't express, because they specify more than the panel.
 */
const START_ADDRESSES: readonly StartAddress[] = [
  openMarketRecord,
  openProfile,
  (query) => (query.get('openCompany') === 'my' ? MY_COMPANY : null),
  record('openCompany', (companyId) => ({ panel: 'company_view', target: { companyId } })),
  record('editRoutine', (subagentId) => ({ panel: 'routine_edit', target: { subagentId } })),
  record('openRoutineRuns', (subagentId) => ({ panel: 'routine_runs', target: { subagentId } })),
  record('editCompany', (companyId) => ({ panel: 'company_edit', target: { companyId } })),
  flag('openMyProjects', MY_PROJECTS),
  record('openProject', (projectId) => ({ panel: 'project_view', target: { projectId } })),
  record('editProject', (projectId) => ({ panel: 'project_edit', target: { projectId } })),
  notForClients(flag('openContactManager', { panel: 'contacts' })),
  notForClients(
    record('openContact', (contactId) => ({ panel: 'contact_view', target: { contactId } })),
  ),
  notForClients(
    record('editContact', (contactId) => ({ panel: 'contact_edit', target: { contactId } })),
  ),
  record('openWidgetConvo', (conversationId) => ({
    panel: 'website_conversation',
    target: { conversationId },
  })),
  flag('openBlogManager', { panel: 'website_manager', target: { initialScreen: 'wordpress' } }),
  (query) =>
    query.get('openIntegrations') === '1'
      ? { panel: 'integrations', target: { initialStatus: integrationNotice(query) } }
      : null,
  (query) =>
    query.get('openAccountSettings') === '1'
      ? { panel: 'account_settings', target: { initialTab: settingsTab(query) } }
      : null,
]

/** Returns the panels that the URL's parameters ask for. */
export function openingsIn(app: Pick<App, 'panels' | 'account'>, query: URLSearchParams) {
  const { role } = app.account.getState()
  // Several readers can match, and their openings keep the table's order, not that of the URL. A
  // reader's null becomes an empty array, which `flatMap` drops.
  const telling = START_ADDRESSES.flatMap((read) => read(query, role) ?? [])
  const flags = [...query].flatMap(([name, value]) => (value === '1' ? name : []))
  const plain = flags
    .flatMap((name) => findPanelByName(app.panels.registered, 'address', name) ?? [])
    // Skip a panel that is already in the list: opening it again would reset its target.
    .filter(({ panel }) => !telling.some((opening) => opening.panel === panel))
  return [...telling, ...plain]
}

/**
 * The tour wins if both parameters are 1.
 */
export function introductionIn(query: URLSearchParams): Destination | null {
  if (query.get('tour') === '1') return { name: 'setup_wizard' }
  return query.get('tutorials') === '1' ? { panel: 'tutorials' } : null
}

/**
 * Ids of zero or below give null here, whereas the table's `record` readers pass them on. `record`
 * ignores the role, so 'client' only satisfies the type.
 */
export const reviewIn = (query: URLSearchParams): Opening | null =>
  record('review', (reviewId) =>
    reviewId > 0 ? { panel: 'document_review', target: { reviewId } } : null,
  )(query, 'client')

function openProfile(query: URLSearchParams): Opening | null {
  if (query.get('openProfile') !== '1') return null
  const initialStatus = integrationNotice(query)
  return {
    panel: 'profile',
    target: initialStatus ? { initialSection: 'email_accounts', initialStatus } : {},
  }
}

/**
 * Has to stay a function declaration, like `record` and `notForClients`: START_ADDRESSES calls
 * them while the module loads, before a `const` down here would be initialized.
 */
function flag(parameter: string, opening: Opening): StartAddress {
  return (query) => (query.get(parameter) === '1' ? opening : null)
}

/** Ignores any text behind the number: "12abc" counts as 12. */
function record(parameter: string, open: (id: number) => Opening | null): StartAddress {
  return (query) => {
    // A missing parameter parses to NaN, and so does `openCompany=my`, which is why that value
    // needs its own entry in the table.
    const id = Number.parseInt(query.get(parameter) ?? '', 10)
    return Number.isNaN(id) ? null : open(id)
  }
}

function notForClients(address: StartAddress): StartAddress {
  return (query, role) => (role === 'client' ? null : address(query, role))
}

/**
 * Tries area, job and report in this order, and the first valid id wins.
 */
function openMarketRecord(query: URLSearchParams): Opening | null {
  for (const kind of ['area', 'job', 'report'] as const) {
    // Stricter than `record`: "12abc" becomes NaN and is skipped. A missing parameter becomes 0,
    // which `id > 0` rules out.
    const id = Number(query.get(`mi_${kind}_id`))
    if (Number.isSafeInteger(id) && id > 0)
      return { panel: 'market_intelligence', target: { initialLaunch: { kind, id } } }
  }
  return null
}

/**
 * The first text that isn't empty wins, so an error hides a warning or message that is also in the
 * URL.
 */
function integrationNotice(query: URLSearchParams): StatusNotice | null {
  const kinds = { error: 'error', warning: 'warning', message: 'success' } as const
  for (const [name, kind] of Object.entries(kinds)) {
    const text = query.get(`integration_${name}`)
    // Without a sign-in under way, the kind is replaced along with the text.
    if (text) return providerSignIn.isUnderWay() ? { kind, text } : UNEXPECTED
  }
  return null
}

/**
 * Shown instead of a text in the URL, unless this tab has started a sign-in. Anyone could have
 * written that text, and it would look like the app's own.
 */
const UNEXPECTED: StatusNotice = {
  kind: 'warning',
  text: 'You’re back from signing in to another service. Here’s what’s connected now.',
}

const SETTINGS_TABS = ['persona', 'knowledge', 'appearance', 'import', 'clients']
/**
 * An unknown or missing `tab` gives null.
 */
const settingsTab = (query: URLSearchParams) =>
  SETTINGS_TABS.find((tab) => tab === query.get('tab')) ?? null
