import type { ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  ErrorNotices,
  HintText,
  NewTabLink,
  Spinner,
} from '../../../kit/ui/index.ts'
import { TeamAccessSection } from '../../../publishing/index.ts'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import { loadSiteCapabilities } from './capabilities.ts'
import { SitePanelFrame } from './SitePanelFrame.tsx'

const PLUGIN_PAGE = 'https://wordpress.org/plugins/the-events-calendar/'

/** The tools for a WordPress site. */
export function SiteDashboard(props: SiteScreenProps) {
  const { goTo, site } = props
  const capabilityCheck = useLoad(
    ['site-capabilities', site.id],
    (signal) => loadSiteCapabilities(site.id, signal),
    { reloadOn: ['websites'], cacheForAnHour: true },
  )
  usePanelAdapter({
    view: 'website:dashboard',
    selected: { site_id: site.id },
    loading: capabilityCheck.loading,
  })
  const capabilities = capabilityCheck.data?.capabilities
  return (
    <SitePanelFrame
      screen={props}
      title={site.site_name || site.site_url}
      scrollKey={`dashboard ${site.id}`}
      backLabel="Back to WordPress sites"
      onBack={() => goTo('wordpress')}
      onRefresh={capabilityCheck.reload}
      refreshing={capabilityCheck.refreshing}
    >
      <TeamAccessSection type="wordpress_site" resourceId={site.id} />
      <ErrorNotices loadState={capabilityCheck} />
      <Cards size="wide" aria-label="What you can do here">
        <CapabilityCard
          title="Blog"
          status="Available now"
          action={
            <Button size="small" onClick={() => goTo('blog', site)}>
              Manage Posts
            </Button>
          }
        >
          Manage scheduled posts, generated drafts, approvals, publishing, programs, calendar, and
          history.
        </CapabilityCard>
        <CapabilityCard
          title="Pages"
          status="Available now"
          action={
            <Button size="small" onClick={() => goTo('pages', site)}>
              Manage Pages
            </Button>
          }
        >
          Create verified standard-editor pages, clone and localize existing pages, and optionally
          add pages to a site menu after confirmation.
        </CapabilityCard>
        {capabilityCheck.data && (
          <EventsCapability
            isAvailable={capabilities?.events.available ?? false}
            pluginUrl={capabilities?.events.install_url || PLUGIN_PAGE}
            onOpen={() => goTo('events', site)}
          />
        )}
      </Cards>
      {capabilityCheck.loading && (
        <HintText>
          <Spinner /> Checking site capabilities...
        </HintText>
      )}
      {capabilities && (
        <HintText>
          Capability checks are cached for about {capabilities.cache_ttl_minutes || 10} minutes per
          site.
        </HintText>
      )}
    </SitePanelFrame>
  )
}

interface EventsCapabilityProps {
  isAvailable: boolean
  /** Where to get the events plugin. */
  pluginUrl: string
  onOpen: () => void
}

const EventsCapability = ({ isAvailable, pluginUrl, onOpen }: EventsCapabilityProps) =>
  isAvailable ? (
    <CapabilityCard
      title="Events"
      status="Available now"
      action={
        <Button size="small" onClick={onOpen}>
          Manage Events
        </Button>
      }
    >
      Create verified events through The Events Calendar REST API with site timezone handling and
      supplied images.
    </CapabilityCard>
  ) : (
    <CapabilityCard
      title="Events"
      status="Plugin not detected"
      isAvailable={false}
      action={<NewTabLink href={pluginUrl}>Install The Events Calendar</NewTabLink>}
    >
      Requires The Events Calendar plugin with its REST API enabled.
    </CapabilityCard>
  )

interface CapabilityProps {
  title: string
  status: string
  isAvailable?: boolean
  action: ReactNode
  children: ReactNode
}

const CapabilityCard = ({
  title,
  status,
  isAvailable = true,
  action,
  children,
}: CapabilityProps) => (
  <Card
    title={title}
    note={children}
    endContent={<Badge tone={isAvailable ? 'success' : 'neutral'}>{status}</Badge>}
    actions={action}
  />
)
