import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { periodOf } from '../../../lib/period.ts'
import { PostsCalendar } from '../../blog/index.ts'
import { SiteFrame } from '../sites/SiteFrame.tsx'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'

/** What is planned for one site's blog. */
export function SiteBlog(props: SiteScreenProps) {
  const { host, site } = props
  const [month, setMonth] = useState(() => periodOf('month'))
  usePanelAdapter({
    view: 'website:blog:calendar',
    selected: { site_id: site.id },
    filters: { month: month.start.slice(0, 7) },
  })
  return (
    <SiteFrame screen={props} title={`Blog for ${site.site_name}`} subject={`blog ${site.id}`}>
      <PostsCalendar
        siteId={site.id}
        month={month}
        onMonth={setMonth}
        onOpen={
          host.offers('blog_preview')
            ? ({ id }) => host.step('blog_preview', { postId: id, backTo: 'websiteBlog' })
            : undefined
        }
      />
    </SiteFrame>
  )
}
