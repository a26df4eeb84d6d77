import type { ComponentType } from 'react'
import {
  UnsavedInputContext,
  useKeptForms,
  useUnsavedInputTracker,
  type KeptForms,
} from '../../kit/context/index.ts'
import type { OwnHost, PanelProps, WebsiteScreen, WordPressSite } from '../../kit/panels/index.ts'
import { SiteBlog } from './blog/SiteBlog.tsx'
import { SiteEvents } from './events/SiteEvents.tsx'
import { HostedSites } from './hosted/sites/HostedSites.tsx'
import { useHostedSites } from './hosted/sites/useHostedSites.ts'
import { SitePages } from './pages/SitePages.tsx'
import { SiteDashboard } from './sites/SiteDashboard.tsx'
import { SiteList } from './sites/SiteList.tsx'
import { SiteTypes } from './sites/SiteTypes.tsx'
import { useSites } from './sites/useSites.ts'

export interface WebsiteManagerPanelProps extends PanelProps {
  host: OwnHost<'website_manager'>
  /** Where the user is: `host.retarget` leads on. */
  screen: WebsiteScreen
  site: WordPressSite | null
}

/** What the screens of the panel get. */
export interface ScreenProps {
  /** For the screen's `WebsiteFrame`. */
  frame: PanelProps
  host: OwnHost<'website_manager'>
  /** What is typed into the forms that outlast their screen. */
  kept: KeptForms
  /** Asks first about what is typed on the screen. */
  goTo: (screen: WebsiteScreen, site?: WordPressSite) => void
}

/** Those about one site, which begin anew for each. */
export interface SiteScreenProps extends ScreenProps {
  site: WordPressSite
}

const SCREENS: Partial<Record<WebsiteScreen, ComponentType<ScreenProps>>> = {
  chooser: SiteTypes,
  wordpress: SiteList,
  qvsites: HostedSites,
}
const SITE_SCREENS: Partial<Record<WebsiteScreen, ComponentType<SiteScreenProps>>> = {
  dashboard: SiteDashboard,
  blog: SiteBlog,
  pages: SitePages,
  events: SiteEvents,
}

/** The company's websites, each with what can be done there. */
export default function WebsiteManagerPanel(props: WebsiteManagerPanelProps) {
  const { host, screen, site, ...frame } = props
  const typed = useUnsavedInputTracker()
  const kept = useKeptForms()
  // Both lists stay known while another screen is there.
  useSites(false)
  useHostedSites(false)
  const all: ScreenProps = {
    frame,
    host,
    kept,
    goTo: (initialScreen, initialSite) =>
      typed.confirmLeave(() => host.retarget({ initialScreen, initialSite: initialSite ?? null })),
  }
  const SiteScreen = SITE_SCREENS[screen]
  const Screen = SCREENS[screen] ?? SiteList
  return (
    <UnsavedInputContext value={typed}>
      {site && SiteScreen ? (
        <SiteScreen key={`${screen} ${site.id}`} {...all} site={site} />
      ) : (
        <Screen {...all} />
      )}
    </UnsavedInputContext>
  )
}
