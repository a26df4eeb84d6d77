import type { TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { Panels } from '../state/panels.ts'
import { getPanelTarget, type PanelStates } from '../state/panelState.ts'
import type { PanelDestination } from './destinations.ts'

interface BackLink {
  /**
   * Text of the panel's back link. Null if there is no link, and only the close button goes back.
   */
  label: string | null | ((panels: PanelStates) => string)
  /**
   * The panel to go back to. It reopens with its last target, such as a record, except for the
   * properties that are set here. If null, the current panel only closes.
   */
  to: PanelDestination | null
}

/**
 * For each panel that can be opened from other panels: the links back to them, by the value of
 * `backTo` in the panel's target.
 */
type BackLinks = {
  readonly [Id in PanelId as TargetOf<Id> extends { backTo: unknown } ? Id : never]: Readonly<
    Record<OriginOf<Id>, BackLink | null>
  >
}
type OriginOf<Id extends PanelId> =
  TargetOf<Id> extends { backTo: infer Origin } ? Extract<Origin, string> : never

const createBackLink = (
  label: BackLink['label'],
  destination: PanelId | PanelDestination | null,
): BackLink => ({
  label,
  to: typeof destination === 'string' ? ({ panel: destination } as PanelDestination) : destination,
})

const toCompanies = createBackLink('Back to Company Manager', 'companies')
const toProjects = createBackLink(
  (panels) =>
    getPanelTarget(panels, 'projects')?.mode === 'mine'
      ? 'Back to My Projects'
      : 'Back to Project Manager',
  'projects',
)
const toContacts = createBackLink('Back to Contacts', 'contacts')
const toRoutines = createBackLink('Back to Routines', 'routines')
const toMyRoutines = createBackLink('Back to My Routines', {
  panel: 'routines',
  target: { activeTab: 'routines' },
})
const siteBackLinks = {
  website: createBackLink('Back to Website Manager', 'website_manager'),
  blog: createBackLink('Back to Blog Manager', 'blogs'),
}
const postBackLinks = {
  websiteBlog: createBackLink('Back to Blog Posts', {
    panel: 'website_manager',
    target: { initialScreen: 'blog' },
  }),
  sitePosts: createBackLink('Back to Scheduled Posts', 'blog_posts'),
  manager: siteBackLinks.blog,
}

const BACK_LINKS: BackLinks = {
  company_view: { list: toCompanies },
  company_edit: {
    list: toCompanies,
    view: createBackLink('Back to Company', 'company_view'),
    my: null,
  },
  project_view: { list: toProjects },
  project_edit: { list: toProjects, view: createBackLink('Back to Project', 'project_view') },
  contact_view: { list: toContacts },
  contact_edit: { list: toContacts, view: createBackLink('Back to Contact', 'contact_view') },
  user_edit: {
    manager: createBackLink('Back to User Manager', 'users'),
    dashboard: createBackLink('Back to Dashboard', null),
  },
  website_conversation: { list: createBackLink('Back to Website Chats', 'website_conversations') },
  blogs: { website: siteBackLinks.website },
  blog_add_site: siteBackLinks,
  blog_edit_site: siteBackLinks,
  blog_posts: { blog: siteBackLinks.blog },
  blog_add_post: postBackLinks,
  blog_preview: postBackLinks,
  workflow_logs: {
    list: createBackLink('Back to Workflows', {
      panel: 'workflows',
      target: { initialSettingsFocus: null },
    }),
  },
  routine_runs: { list: toMyRoutines },
  routine_findings: { list: toRoutines },
  routine_edit: {
    list: createBackLink(
      (panels) =>
        getPanelTarget(panels, 'routines')?.activeTab === 'results'
          ? 'Back to Routine Results'
          : 'Back to My Routines',
      'routines',
    ),
    mine: toMyRoutines,
    runs: createBackLink('Back to run history', 'routine_runs'),
  },
}

/**
 * Panels that return to the previous panel when the user clicks their close button, and not only
 * with their back link.
 */
export const RETURNS_ON_CLOSE: readonly PanelId[] = [
  'website_conversation',
  'blog_add_site',
  'blog_edit_site',
  'blog_posts',
  'blog_add_post',
  'blog_preview',
  'workflow_logs',
]

/**
 * Unmounts closed panels that were kept for back navigation if no open panel can lead back to them
 * anymore.
 */
export function unmountUnreachablePanels(panels: Panels): void {
  const states = Object.entries(panels.getState()) as [PanelId, PanelStates[PanelId]][]
  const reachablePanels = states.flatMap(([id, state]) =>
    state?.isOpen ? getPreviousPanels(panels, id) : [],
  )
  panels.setKeptPanels(reachablePanels.filter((id) => panels.getState()[id]?.isKept))
}

/** Returns the panels that the user passes when going back from a panel, nearest first. */
export function getPreviousPanels(
  panels: Panels,
  id: PanelId,
  target: object | undefined = panels.getState()[id]?.target,
): PanelId[] {
  const previousPanel = findBackLink(panels, id, target)?.to?.panel
  return previousPanel ? [previousPanel, ...getPreviousPanels(panels, previousPanel)] : []
}

/** Returns the back link of a panel, or null if it wasn't opened from another one. */
export function findBackLink(
  panels: Panels,
  id: PanelId,
  target: object | undefined = panels.getState()[id]?.target,
): BackLink | null {
  const backLinkKey = (target as { backTo?: string } | undefined)?.backTo
  const backLinksByKey = (BACK_LINKS as Partial<Record<PanelId, Record<string, BackLink | null>>>)[
    id
  ]
  return (backLinkKey && backLinksByKey?.[backLinkKey]) || null
}
