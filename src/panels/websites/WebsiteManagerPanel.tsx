import type { OwnHost, PanelProps, WebsiteScreen, WordPressSite } from '../../kit/panels/index.ts'
import { SiteBlog } from './blog/SiteBlog.tsx'
import { SiteList } from './sites/SiteList.tsx'

export interface WebsiteManagerPanelProps extends PanelProps {
  host: OwnHost<'website_manager'>
  /** Where the user is: `host.retarget` leads on. */
  screen: WebsiteScreen
  site: WordPressSite | null
}

/** What the screens of the panel get. */
export interface ScreenProps extends Omit<WebsiteManagerPanelProps, 'screen' | 'site'> {
  goTo: (screen: WebsiteScreen, site?: WordPressSite) => void
}

/** The company's websites, each with what can be done there. */
export default function WebsiteManagerPanel({ screen, site, ...props }: WebsiteManagerPanelProps) {
  const goTo: ScreenProps['goTo'] = (initialScreen, initialSite) =>
    props.host.retarget({ initialScreen, initialSite: initialSite ?? null })
  if (site && screen === 'blog') return <SiteBlog {...props} goTo={goTo} site={site} />
  return <SiteList {...props} goTo={goTo} />
}
