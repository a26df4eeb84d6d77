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
import { WordPressSiteList } from './sites/WordPressSiteList.tsx'
import { SiteTypeChooser } from './sites/SiteTypeChooser.tsx'
import { useWordPressSites } from './sites/useWordPressSites.ts'

export interface WebsiteManagerPanelProps extends PanelProps {
  host: OwnHost<'website_manager'>
  /**
   * The view that the panel displays, such as "blog" or "events". Call `host.changeTarget` to
   * change it.
   */
  screen: WebsiteScreen
  site: WordPressSite | null
}

/** Props of all views of the Website Manager, such as the blog or the events of a site. */
export interface ScreenProps {
  /** Props that each screen passes on to its `WebsiteManagerFrame`. */
  frame: PanelProps
  host: OwnHost<'website_manager'>
  /** Keeps the unsaved input of forms while another screen is displayed. */
  keptForms: KeptForms
  /** Navigates to another screen. Asks about unsaved input first. */
  goTo: (screen: WebsiteScreen, site?: WordPressSite) => void
}

/**
 * Props of the Website Manager's views that are about one site. These views are remounted for each
 * site.
 */
export interface SiteScreenProps extends ScreenProps {
  site: WordPressSite
}

const SCREENS: Partial<Record<WebsiteScreen, ComponentType<ScreenProps>>> = {
  chooser: SiteTypeChooser,
  wordpress: WordPressSiteList,
  qvsites: HostedSites,
}
const SITE_SCREENS: Partial<Record<WebsiteScreen, ComponentType<SiteScreenProps>>> = {
  dashboard: SiteDashboard,
  blog: SiteBlog,
  pages: SitePages,
  events: SiteEvents,
}

/** The Website Manager: the company's websites, with tools for each of them. */
export default function WebsiteManagerPanel(props: WebsiteManagerPanelProps) {
  const { host, screen, site, ...frame } = props
  const unsavedInput = useUnsavedInputTracker()
  const keptForms = useKeptForms()
  // Subscribe to both lists without loading them, so that their data stays cached while another
  // screen is displayed.
  useWordPressSites({ enabled: false })
  useHostedSites({ enabled: false })
  const screenProps: ScreenProps = {
    frame,
    host,
    keptForms,
    goTo: (initialScreen, initialSite) =>
      unsavedInput.confirmLeave(() =>
        host.changeTarget({ initialScreen, initialSite: initialSite ?? null }),
      ),
  }
  const SiteScreen = SITE_SCREENS[screen]
  // If the screen is about a site, but none is given, display the list of sites.
  const Screen = SCREENS[screen] ?? WordPressSiteList
  return (
    <UnsavedInputContext value={unsavedInput}>
      {site && SiteScreen ? (
        <SiteScreen key={`${screen} ${site.id}`} {...screenProps} site={site} />
      ) : (
        <Screen {...screenProps} />
      )}
    </UnsavedInputContext>
  )
}
