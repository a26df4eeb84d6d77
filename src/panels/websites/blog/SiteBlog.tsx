/*
 * Puts the blog tools of one website behind five tabs in a common frame. The selected tab decides
 * what is mounted, which heading button is offered and what is reported as the current view. State
 * that must outlive a tab, such as the calendar's month and the tracker of unsaved input, is
 * therefore held here. Previewing and adding posts happen in other panels, which are opened
 * through the host and told where to return to.
 */
import { useState } from 'react'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useSelectedPeriod } from '../../../kit/data/index.ts'
import { HintText, PanelTabs, Section, type TabOption } from '../../../kit/ui/index.ts'
import { getWeekOrMonthPeriod } from '../../../lib/period.ts'
import { BlogPostsCalendar, Programs, SitePosts } from '../../blog/index.ts'
import { SitePanelFrame } from '../sites/SitePanelFrame.tsx'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import { OlderBlogPostsBrowser } from './OlderBlogPostsBrowser.tsx'
import { PublishedPostList } from './PublishedPostList.tsx'
import './blog.css'

type Tab = 'posts' | 'calendar' | 'programs' | 'history' | 'help'

/**
 * The order here is the order in which the tabs are offered. A new tab also needs an entry in the
 * type above and a branch in the markup below, or it would show an empty frame.
 */
const TABS: readonly TabOption<Tab>[] = [
  { value: 'posts', label: 'Posts' },
  { value: 'calendar', label: 'Calendar' },
  { value: 'programs', label: 'Programs' },
  { value: 'history', label: 'History' },
  { value: 'help', label: 'Help' },
]

/** The blog of a site: planned, published and older posts. */
export function SiteBlog(props: SiteScreenProps) {
  const { host, site } = props
  const [tab, setTab] = useState<Tab>('posts')
  // Kept here and not in the calendar, which is unmounted when another tab is selected. The chosen
  // month is still set when the user comes back.
  const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
  // The month is cut to year and month, so a start of "2025-03-01" is reported as "2025-03". It is
  // reported on every tab, even though the calendar is the one that uses it.
  usePanelAdapter({
    view: `website:blog:${tab}`,
    selected: { site_id: site.id },
    filters: { month: month.start.slice(0, 7) },
  })
  // Tracks unsaved input in the "Programs" tab.
  const unsavedInput = useUnsavedInputTracker()
  // Shared by the post list and the calendar, so both open the same preview with the same way
  // back.
  const openPostPreview = (postId: number | string) =>
    host.openRelated('blog_preview', { postId, backTo: 'websiteBlog' })
  // Shared by the button in the frame and the one in the post list. The site's name travels along
  // with its ID.
  const openAddPostPanel = () =>
    host.openRelated('blog_add_post', {
      siteId: site.id,
      siteName: site.site_name,
      backTo: 'websiteBlog',
    })
  // Selecting a tab unmounts the content of the previous one and discards its local state. The
  // change therefore goes through the tracker, which gets the actual switch as a callback. The
  // scroll key contains both site and tab, so that positions of different tabs aren't mixed up.
  return (
    <SitePanelFrame
      screen={props}
      title={`Blog for ${site.site_name}`}
      scrollKey={`blog ${site.id} ${tab}`}
      subheader={
        <PanelTabs
          label="Website section"
          value={tab}
          onChange={(next) => unsavedInput.confirmLeave(() => setTab(next))}
          options={TABS}
        />
      }
      addButton={tab === 'posts' ? { label: 'Add Post', onClick: openAddPostPanel } : undefined}
    >
      {tab === 'posts' && (
        <>
          <SitePosts siteId={site.id} onAddPost={openAddPostPanel} onPreview={openPostPreview} />
          <Section title="Older WordPress posts" hint="(optional)" mountOnOpen>
            <OlderBlogPostsBrowser siteId={site.id} />
          </Section>
        </>
      )}
      {tab === 'calendar' && (
        <BlogPostsCalendar
          siteId={site.id}
          month={month}
          onMonthChange={setMonth}
          onOpen={({ id }) => openPostPreview(id)}
        />
      )}
      {tab === 'programs' && (
        <UnsavedInputContext value={unsavedInput}>
          <Programs siteId={site.id} />
        </UnsavedInputContext>
      )}
      {tab === 'history' && <PublishedPostList siteId={site.id} />}
      {tab === 'help' && <BlogHelp />}
    </SitePanelFrame>
  )
}

/**
 * Fixed help text without state or props, in a section that can't be collapsed.
 */
const BlogHelp = () => (
  <Section title="Blog tool help" collapsible="never">
    <HintText as="div">
      <p>
        Use Posts to schedule, generate, review, approve, publish, preview, and delete posts for
        this selected WordPress site.
      </p>
      <p>
        Use Calendar for the selected site's content calendar, Programs for recurring content
        programs, and History for published posts.
      </p>
      <p>
        You can also ask Quorvin in chat to plan posts, generate drafts, approve drafts, or publish
        verified posts for this site.
      </p>
    </HintText>
  </Section>
)
