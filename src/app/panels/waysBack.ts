import type { TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import { targetOf, type Panels, type PanelStates } from '../state/panels.ts'
import type { Opening } from './destinations.ts'

interface WayBack {
  /** Text of the panel's back link. Null if only closing the panel leads back. */
  label: string | null | ((panels: PanelStates) => string)
  /**
   * The panel to go back to. It keeps its last target, except for the properties that are set here.
   * Null goes back to the page.
   */
  to: Opening | null
}

/** For each panel that can be opened from others: the way back, by the `backTo` of its target. */
type WaysBack = {
  readonly [Id in PanelId as TargetOf<Id> extends { backTo: unknown } ? Id : never]: Readonly<
    Record<OriginOf<Id>, WayBack | null>
  >
}
type OriginOf<Id extends PanelId> =
  TargetOf<Id> extends { backTo: infer Origin } ? Extract<Origin, string> : never

const back = (label: WayBack['label'], to: PanelId | Opening | null): WayBack => ({
  label,
  to: typeof to === 'string' ? ({ panel: to } as Opening) : to,
})

const toCompanies = back('Back to Company Manager', 'companies')
const toProjects = back(
  (panels) =>
    targetOf(panels, 'projects')?.mode === 'mine'
      ? 'Back to My Projects'
      : 'Back to Project Manager',
  'projects',
)
const toContacts = back('Back to Contacts', 'contacts')
const toRoutines = back('Back to Routines', 'routines')
const toMyRoutines = back('Back to My Routines', {
  panel: 'routines',
  target: { activeTab: 'routines' },
})
const sites = {
  website: back('Back to Website Manager', 'website_manager'),
  blog: back('Back to Blog Manager', 'blogs'),
}
const posts = {
  websiteBlog: back('Back to Blog Posts', {
    panel: 'website_manager',
    target: { initialScreen: 'blog' },
  }),
  sitePosts: back('Back to Scheduled Posts', 'blog_posts'),
  manager: sites.blog,
}

const WAYS_BACK: WaysBack = {
  company_view: { list: toCompanies },
  company_edit: { list: toCompanies, view: back('Back to Company', 'company_view'), my: null },
  project_view: { list: toProjects },
  project_edit: { list: toProjects, view: back('Back to Project', 'project_view') },
  contact_view: { list: toContacts },
  contact_edit: { list: toContacts, view: back('Back to Contact', 'contact_view') },
  user_edit: {
    manager: back('Back to User Manager', 'users'),
    dashboard: back('Back to Dashboard', null),
  },
  website_conversation: { list: back('Back to Website Chats', 'website_conversations') },
  blogs: { website: sites.website },
  blog_add_site: sites,
  blog_edit_site: sites,
  blog_posts: { blog: sites.blog },
  blog_add_post: posts,
  blog_preview: posts,
  workflow_logs: {
    list: back('Back to Workflows', { panel: 'workflows', target: { initialSettingsFocus: null } }),
  },
  routine_runs: { list: toMyRoutines },
  routine_findings: { list: toRoutines },
  routine_edit: {
    list: back(
      (panels) =>
        targetOf(panels, 'routines')?.activeTab === 'results'
          ? 'Back to Routine Results'
          : 'Back to My Routines',
      'routines',
    ),
    mine: toMyRoutines,
    runs: back('Back to run history', 'routine_runs'),
  },
}

/** Closing one of these panels also goes back. */
export const RETURNS_ON_CLOSE: readonly PanelId[] = [
  'website_conversation',
  'blog_add_site',
  'blog_edit_site',
  'blog_posts',
  'blog_add_post',
  'blog_preview',
  'workflow_logs',
]

/** Keeps panels mounted only while an open panel can still lead back to them. */
export function keepWaysBack(panels: Panels): void {
  const states = Object.entries(panels.getState()) as [PanelId, PanelStates[PanelId]][]
  const open = states.flatMap(([id, state]) => (state?.isOpen ? panelsBehind(panels, id) : []))
  panels.keep(open.filter((id) => panels.getState()[id]?.isKept))
}

/** Returns all panels that going back leads through, nearest first. */
export function panelsBehind(
  panels: Panels,
  id: PanelId,
  target: object | undefined = panels.getState()[id]?.target,
): PanelId[] {
  const next = findWayBack(panels, id, target)?.to?.panel
  return next ? [next, ...panelsBehind(panels, next)] : []
}

/** Returns the way back from a panel, or null if it wasn't opened from another one. */
export function findWayBack(
  panels: Panels,
  id: PanelId,
  target: object | undefined = panels.getState()[id]?.target,
): WayBack | null {
  const origin = (target as { backTo?: string } | undefined)?.backTo
  const ways = (WAYS_BACK as Partial<Record<PanelId, Record<string, WayBack | null>>>)[id]
  return (origin && ways?.[origin]) || null
}
