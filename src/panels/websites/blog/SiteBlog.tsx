import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { WordPressSite } from '../../../kit/panels/index.ts'
import { OutsideLink, PanelFrame } from '../../../kit/ui/index.ts'
import { periodOf } from '../../../lib/period.ts'
import { webAddress } from '../../../lib/urls.ts'
import { PostsCalendar } from '../../blog/index.ts'
import type { ScreenProps } from '../WebsiteManagerPanel.tsx'

/** What is planned for one site's blog. */
export function SiteBlog({ host, goTo, site, ...frame }: ScreenProps & { site: WordPressSite }) {
  const [month, setMonth] = useState(() => periodOf('month'))
  usePanelAdapter({
    view: 'website:blog:calendar',
    selected: { site_id: site.id },
    filters: { month: month.start.slice(0, 7) },
  })
  return (
    <PanelFrame
      {...frame}
      family="publishing"
      icon="globe"
      label="Website Manager"
      title={`Blog for ${site.site_name}`}
      note={<OutsideLink href={webAddress(site.site_url)}>{site.site_url}</OutsideLink>}
      subject={`blog ${site.id}`}
      backLabel="Back to WordPress sites"
      onBack={() => goTo('wordpress')}
    >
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
    </PanelFrame>
  )
}
