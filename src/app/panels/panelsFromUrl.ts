import type { StatusNotice } from '../../kit/panels/index.ts'
import { providerSignIn } from '../../lib/providerSignIn.ts'
import type { Role } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import {
  findPanelDestinationByName,
  MY_COMPANY,
  MY_PROJECTS,
  type PanelDestination,
  type Destination,
} from './destinations.ts'

/** Returns the panel that the URL's parameters ask for, or null. */
type UrlReader = (query: URLSearchParams, role: Role) => PanelDestination | null

/**
 * Functions for URL parameters that open a panel with a target, such as a record, or only for some
 * roles. All other panels define their parameter in `panel.ts`.
 */
const URL_READERS: readonly UrlReader[] = [
  getMarketPanelFromUrl,
  getProfilePanelFromUrl,
  (query) => (query.get('openCompany') === 'my' ? MY_COMPANY : null),
  createUrlReaderForRecordPanel('openCompany', (companyId) => ({
    panel: 'company_view',
    target: { companyId },
  })),
  createUrlReaderForRecordPanel('editRoutine', (subagentId) => ({
    panel: 'routine_edit',
    target: { subagentId },
  })),
  createUrlReaderForRecordPanel('openRoutineRuns', (subagentId) => ({
    panel: 'routine_runs',
    target: { subagentId },
  })),
  createUrlReaderForRecordPanel('editCompany', (companyId) => ({
    panel: 'company_edit',
    target: { companyId },
  })),
  createUrlReaderForPanelFlag('openMyProjects', MY_PROJECTS),
  createUrlReaderForRecordPanel('openProject', (projectId) => ({
    panel: 'project_view',
    target: { projectId },
  })),
  createUrlReaderForRecordPanel('editProject', (projectId) => ({
    panel: 'project_edit',
    target: { projectId },
  })),
  disableUrlReaderForClients(
    createUrlReaderForPanelFlag('openContactManager', { panel: 'contacts' }),
  ),
  disableUrlReaderForClients(
    createUrlReaderForRecordPanel('openContact', (contactId) => ({
      panel: 'contact_view',
      target: { contactId },
    })),
  ),
  disableUrlReaderForClients(
    createUrlReaderForRecordPanel('editContact', (contactId) => ({
      panel: 'contact_edit',
      target: { contactId },
    })),
  ),
  createUrlReaderForRecordPanel('openWidgetConvo', (conversationId) => ({
    panel: 'website_conversation',
    target: { conversationId },
  })),
  createUrlReaderForPanelFlag('openBlogManager', {
    panel: 'website_manager',
    target: { initialScreen: 'wordpress' },
  }),
  (query) =>
    query.get('openIntegrations') === '1'
      ? { panel: 'integrations', target: { initialStatus: getIntegrationNotice(query) } }
      : null,
  (query) =>
    query.get('openAccountSettings') === '1'
      ? { panel: 'account_settings', target: { initialTab: getSettingsTabFromUrl(query) } }
      : null,
]

/** Returns the panels that the URL's parameters ask for. */
export function getPanelsFromUrl(app: Pick<App, 'panels' | 'account'>, query: URLSearchParams) {
  const { role } = app.account.getState()
  const detailedPanels = URL_READERS.flatMap((read) => read(query, role) ?? [])
  const flags = [...query].flatMap(([name, value]) => (value === '1' ? name : []))
  const simplePanels = flags
    .flatMap((name) => findPanelDestinationByName(app.panels.registered, 'address', name) ?? [])
    // Skip panels that `detailedPanels` already opens with a target. Opening them again would reset
    // the target.
    .filter(({ panel }) => !detailedPanels.some((opening) => opening.panel === panel))
  return [...detailedPanels, ...simplePanels]
}

export function getTourOrTutorialsFromUrl(query: URLSearchParams): Destination | null {
  if (query.get('tour') === '1') return { name: 'setup_wizard' }
  return query.get('tutorials') === '1' ? { panel: 'tutorials' } : null
}

export const getReviewPanelFromUrl = (query: URLSearchParams): PanelDestination | null =>
  createUrlReaderForRecordPanel('review', (reviewId) =>
    reviewId > 0 ? { panel: 'document_review', target: { reviewId } } : null,
  )(query, 'client')

function getProfilePanelFromUrl(query: URLSearchParams): PanelDestination | null {
  if (query.get('openProfile') !== '1') return null
  const initialStatus = getIntegrationNotice(query)
  return {
    panel: 'profile',
    target: initialStatus ? { initialSection: 'email_accounts', initialStatus } : {},
  }
}

function createUrlReaderForPanelFlag(parameter: string, destination: PanelDestination): UrlReader {
  return (query) => (query.get(parameter) === '1' ? destination : null)
}

/**
 * Creates a reader for a parameter that contains the id of a record. Text after the number is
 * ignored: "12abc" counts as 12.
 */
function createUrlReaderForRecordPanel(
  parameter: string,
  getDestination: (id: number) => PanelDestination | null,
): UrlReader {
  return (query) => {
    const id = Number.parseInt(query.get(parameter) ?? '', 10)
    return Number.isNaN(id) ? null : getDestination(id)
  }
}

function disableUrlReaderForClients(reader: UrlReader): UrlReader {
  return (query, role) => (role === 'client' ? null : reader(query, role))
}

function getMarketPanelFromUrl(query: URLSearchParams): PanelDestination | null {
  for (const kind of ['area', 'job', 'report'] as const) {
    const id = Number(query.get(`mi_${kind}_id`))
    if (Number.isSafeInteger(id) && id > 0)
      return { panel: 'market_intelligence', target: { initialLaunch: { kind, id } } }
  }
  return null
}

function getIntegrationNotice(query: URLSearchParams): StatusNotice | null {
  const kinds = { error: 'error', warning: 'warning', message: 'success' } as const
  for (const [name, kind] of Object.entries(kinds)) {
    const text = query.get(`integration_${name}`)
    if (text) return providerSignIn.isPending() ? { kind, text } : UNVERIFIED_NOTICE
  }
  return null
}

/**
 * Notice after returning from another service's sign-in page. If this tab didn't start the sign-in,
 * it is shown instead of the text in the URL, which anyone could have written to deceive the user.
 */
const UNVERIFIED_NOTICE: StatusNotice = {
  kind: 'warning',
  text: 'Welcome back. Here’s what’s connected now.',
}

const SETTINGS_TABS = ['persona', 'knowledge', 'appearance', 'import', 'clients']
const getSettingsTabFromUrl = (query: URLSearchParams) =>
  SETTINGS_TABS.find((tab) => tab === query.get('tab')) ?? null
