import type { TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { Panels } from '../state/panels.ts'
import { getPanelTarget, type PanelStates } from '../state/panelState.ts'
import type { PanelDestination } from './destinations.ts'

/**
 * A link to the panel from which the user came. That panel reopens with its last target, such as a
 * record, except for the properties that are set here. If `panel` is null, the current panel only
 * closes.
 */
type BackLink = { label: string | ((panels: PanelStates) => string) } & (
  | PanelDestination
  | { panel: null; target?: never }
)

/** The values that `backTo` can have in a panel's target, such as `list`. */
type BackLinkKey<Id extends PanelId> =
  TargetOf<Id> extends { backTo: infer Key } ? Extract<Key, string> : never

/** The panels that can be opened from other panels: those whose target has a `backTo`. */
type PanelWithBackLinks = {
  [Id in PanelId]: BackLinkKey<Id> extends never ? never : Id
}[PanelId]

/** The back links of each panel, by the value of `backTo` in its target. */
type BackLinks = { [Id in PanelWithBackLinks]: Record<BackLinkKey<Id>, BackLink | null> }

const toCompanies: BackLink = { label: 'Back to Company Manager', panel: 'companies' }
const toProjects: BackLink = {
  label: (panels) =>
    getPanelTarget(panels, 'projects')?.mode === 'mine'
      ? 'Back to My Projects'
      : 'Back to Project Manager',
  panel: 'projects',
}
const toContacts: BackLink = { label: 'Back to Contacts', panel: 'contacts' }
const toRoutines: BackLink = { label: 'Back to Routines', panel: 'routines' }
const toMyRoutines: BackLink = {
  label: 'Back to My Routines',
  panel: 'routines',
  target: { activeTab: 'routines' },
}
const toWebsites: BackLink = { label: 'Back to Website Manager', panel: 'website_manager' }
const toBlogs: BackLink = { label: 'Back to Blog Manager', panel: 'blogs' }
const postBackLinks: Record<BackLinkKey<'blog_preview'>, BackLink> = {
  websiteBlog: {
    label: 'Back to Blog Posts',
    panel: 'website_manager',
    target: { initialScreen: 'blog' },
  },
  sitePosts: { label: 'Back to Scheduled Posts', panel: 'blog_posts' },
  manager: toBlogs,
}

const BACK_LINKS: BackLinks = {
  company_view: { list: toCompanies },
  company_edit: {
    list: toCompanies,
    view: { label: 'Back to Company', panel: 'company_view' },
    // While users create their own company, the panel only has a close button.
    my: null,
  },
  project_view: { list: toProjects },
  project_edit: {
    list: toProjects,
    view: { label: 'Back to Project', panel: 'project_view' },
  },
  contact_view: { list: toContacts },
  contact_edit: {
    list: toContacts,
    view: { label: 'Back to Contact', panel: 'contact_view' },
  },
  user_edit: {
    manager: { label: 'Back to User Manager', panel: 'users' },
    // The dashboard isn't a panel. It is visible as soon as this panel has closed.
    dashboard: { label: 'Back to Dashboard', panel: null },
  },
  website_conversation: {
    list: { label: 'Back to Website Chats', panel: 'website_conversations' },
  },
  blogs: { website: toWebsites },
  blog_add_site: { website: toWebsites, blog: toBlogs },
  blog_edit_site: { website: toWebsites, blog: toBlogs },
  blog_posts: { blog: toBlogs },
  blog_add_post: postBackLinks,
  blog_preview: postBackLinks,
  workflow_logs: {
    list: {
      label: 'Back to Workflows',
      panel: 'workflows',
      target: { initialSettingsFocus: null },
    },
  },
  routine_runs: { list: toMyRoutines },
  routine_findings: { list: toRoutines },
  routine_edit: {
    list: {
      label: (panels) =>
        getPanelTarget(panels, 'routines')?.activeTab === 'results'
          ? 'Back to Routine Results'
          : 'Back to My Routines',
      panel: 'routines',
    },
    mine: toMyRoutines,
    runs: { label: 'Back to run history', panel: 'routine_runs' },
  },
}

/** Returns the back link of a panel, or null if it wasn't opened from another one. */
export function findBackLink(
  panels: Panels,
  id: PanelId,
  target: { backTo?: string } | undefined = panels.getState()[id]?.target,
): BackLink | null {
  const backLinks: Partial<Record<PanelId, Record<string, BackLink | null>>> = BACK_LINKS
  return (target?.backTo && backLinks[id]?.[target.backTo]) || null
}

/** Returns the panels that the user passes when going back from a panel, nearest first. */
export function getPreviousPanels(panels: Panels, id: PanelId, target?: object): PanelId[] {
  const previousPanel = findBackLink(panels, id, target)?.panel
  return previousPanel ? [previousPanel, ...getPreviousPanels(panels, previousPanel)] : []
}
