import type { PanelDestination } from './destinations.ts'
import { readRunId } from './readRunId.ts'

type NamedPanelDestination =
  | PanelDestination
  | ((id?: number, extra?: string) => PanelDestination | null)

/**
 * Names that the dashboard and chat messages use to open a panel with a target, such as a record.
 * Panels without a target define their name in `panel.ts`.
 */
export const DASHBOARD_NAMES: Readonly<Record<string, NamedPanelDestination>> = {
  emailInbox: (_id, extra) => ({ panel: 'email_inbox', target: { runUuid: readRunId(extra) } }),
  serviceRequestEmail: (id, extra) =>
    id
      ? {
          panel: 'service_requests',
          target: { initialTab: extra === 'quote' ? 'quote' : 'support', initialRequestId: id },
        }
      : null,
  serviceRequestQuotes: { panel: 'service_requests', target: { initialTab: 'quote' } },
  serviceRequestQuote: (id) => ({
    panel: 'service_requests',
    target: { initialTab: 'quote', initialRequestId: id ?? null },
  }),
  contactView: (id) => (id ? { panel: 'contact_view', target: { contactId: id } } : null),
  userProfile: (id, extra) =>
    id
      ? {
          panel: 'user_edit',
          target: { userId: id, userName: extra || 'User', backTo: 'dashboard' },
        }
      : null,
  marketIntelSearch: (_id, query) =>
    query
      ? { panel: 'market_intelligence', target: { initialLaunch: { kind: 'search', query } } }
      : null,
  marketIntelJob: (id) =>
    id ? { panel: 'market_intelligence', target: { initialLaunch: { kind: 'job', id } } } : null,
  marketIntelReport: (id) =>
    id ? { panel: 'market_intelligence', target: { initialLaunch: { kind: 'report', id } } } : null,
  marketIntelResearch: (_id, extra) => ({
    panel: 'market_intelligence',
    target: {
      initialLaunch: { kind: 'research', tab: extra === 'location_report' ? 'reports' : 'plans' },
    },
  }),
  websitePosts: { panel: 'website_manager', target: { initialScreen: 'blog' } },

  plans: (id) => ({ panel: 'plans', target: { focusPlanId: id ?? null } }),
  estimatePanel: {
    panel: 'company_edit',
    target: { companyId: 'my', initialTab: 'templates', initialTemplateAction: 'create_estimate' },
  },
  companyDocument: (id, extra) => {
    const companyId = Number(extra)
    return id && Number.isFinite(companyId) && companyId > 0
      ? {
          panel: 'company_edit',
          target: { companyId, initialTab: 'documents', initialDocumentId: id },
        }
      : null
  },
  routineRuns: (id) =>
    id
      ? { panel: 'routine_runs', target: { subagentId: id } }
      : { panel: 'routines', target: { activeTab: 'routines' } },
  documentReview: (id) =>
    id
      ? { panel: 'document_review', target: { reviewId: id } }
      : { panel: 'document_review_library' },
}
