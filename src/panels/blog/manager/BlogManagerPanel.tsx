import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useSelectedPeriod, useLoad } from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  PanelFrame,
  PanelTabs,
  useNewRecordToast,
  type TabOption,
} from '../../../kit/ui/index.ts'
import { getWeekOrMonthPeriod } from '../../../lib/period.ts'
import { BlogPostsCalendar } from '../BlogPostsCalendar.tsx'
import Programs from '../programs/Programs.tsx'
import { loadBlogSites } from '../blog.ts'
import { BlogPublishingHistory } from './BlogPublishingHistory.tsx'
import { BlogSetupGuide } from './BlogSetupGuide.tsx'
import { BlogSiteList } from './BlogSiteList.tsx'

interface BlogManagerPanelProps extends PanelProps {
  host: OwnHost<'blogs'>
}

type View = 'sites' | 'calendar' | 'programs' | 'history' | 'help'

const VIEWS: readonly TabOption<View>[] = [
  { value: 'sites', label: 'Sites' },
  { value: 'calendar', label: 'Calendar' },
  { value: 'programs', label: 'Programs' },
  { value: 'history', label: 'History' },
  { value: 'help', label: 'Help' },
]

/** Manages the blogs of all connected WordPress sites. */
export default function BlogManagerPanel({ host, ...frame }: BlogManagerPanelProps) {
  const [view, setView] = useState<View>('sites')
  const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
  const sites = useLoad(['wordpress-sites'], loadBlogSites, { reloadOn: ['websites'] })
  usePanelAdapter({ view, filters: { month: month.start.slice(0, 7) }, loading: sites.loading })
  // Shows a toast when the user returns from adding a post. The posts of a site are in another panel,
  // so the toast gets the ID of the site instead of the post, and opens that panel.
  useNewRecordToast('websites', (siteId) => {
    const site = sites.data?.sites.find(({ id }) => Number(id) === siteId)
    if (site) host.openRelated('blog_posts', { site, backTo: 'blog' })
  })
  const canAdd = sites.data?.can_manage_connection !== false
  const addButtonProps = {
    disabled: !canAdd,
    title: canAdd ? undefined : 'An administrator manages website connections',
    onClick: () => host.openRelated('blog_add_site', { backTo: 'blog' }),
  }
  return (
    <PanelFrame
      {...frame}
      toolGroup="publishing"
      icon="globe"
      title="Blog Manager"
      note="Manage WordPress sites and scheduled blog posts"
      scrollKey={view}
      closeLabel="Close"
      {...(view === 'sites' && {
        onRefresh: () => void sites.reload(),
        refreshing: sites.refreshing,
        refreshLabel: 'Refresh site counts',
      })}
      subheader={
        <PanelTabs label="Blog Manager view" value={view} onChange={setView} options={VIEWS} />
      }
      actions={
        <Button tone="primary" size="small" icon="add" {...addButtonProps}>
          Add Site
        </Button>
      }
    >
      {view === 'sites' && (
        <BlogSiteList
          load={sites}
          sites={sites.data?.sites ?? []}
          connectButton={
            <Button tone="primary" icon="add" {...addButtonProps}>
              Connect Your First Site
            </Button>
          }
          host={host}
        />
      )}
      {view === 'calendar' && (
        <BlogPostsCalendar
          month={month}
          onMonthChange={setMonth}
          onOpen={({ id }) => host.openRelated('blog_preview', { postId: id, backTo: 'manager' })}
        />
      )}
      {view === 'programs' && <Programs onAskQuorvin={host.closeAndPrefill} />}
      {view === 'history' && <BlogPublishingHistory />}
      {view === 'help' && <BlogSetupGuide />}
    </PanelFrame>
  )
}
