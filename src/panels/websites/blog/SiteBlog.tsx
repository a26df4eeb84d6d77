import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { Hint, PanelTabs, Section, type TabOption } from '../../../kit/ui/index.ts'
import { periodOf } from '../../../lib/period.ts'
import { PostsCalendar } from '../../blog/index.ts'
import { SiteFrame } from '../sites/SiteFrame.tsx'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import { OlderPosts } from './OlderPosts.tsx'
import { PostHistory } from './PostHistory.tsx'
import './blog.css'

type Tab = 'posts' | 'calendar' | 'history' | 'help'

const TABS: readonly TabOption<Tab>[] = [
  { value: 'posts', label: 'Posts' },
  { value: 'calendar', label: 'Calendar' },
  { value: 'history', label: 'History' },
  { value: 'help', label: 'Help' },
]

/** The blog of one site: what is planned, what is online, and what was there before. */
export function SiteBlog(props: SiteScreenProps) {
  const { host, site } = props
  const [tab, setTab] = useState<Tab>('posts')
  const [month, setMonth] = useState(() => periodOf('month'))
  usePanelAdapter({
    view: `website:blog:${tab}`,
    selected: { site_id: site.id },
    filters: { month: month.start.slice(0, 7) },
  })
  const openPost = host.offers('blog_preview')
    ? ({ id }: { id: number }) => host.step('blog_preview', { postId: id, backTo: 'websiteBlog' })
    : undefined
  return (
    <SiteFrame
      screen={props}
      title={`Blog for ${site.site_name}`}
      subject={`blog ${site.id} ${tab}`}
      top={<PanelTabs label="Website section" value={tab} onChange={setTab} options={TABS} />}
    >
      {tab === 'posts' && (
        <Section title="Older WordPress posts" hint="(optional)" mountOnOpen>
          <OlderPosts siteId={site.id} />
        </Section>
      )}
      {tab === 'calendar' && (
        <PostsCalendar siteId={site.id} month={month} onMonth={setMonth} onOpen={openPost} />
      )}
      {tab === 'history' && <PostHistory siteId={site.id} />}
      {tab === 'help' && <BlogHelp />}
    </SiteFrame>
  )
}

const BlogHelp = () => (
  <Section title="Blog tool help" folds="never">
    <Hint as="div">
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
    </Hint>
  </Section>
)
