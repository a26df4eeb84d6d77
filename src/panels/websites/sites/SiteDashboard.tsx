import type { ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  Failures,
  Hint,
  OutsideLink,
  Spinner,
} from '../../../kit/ui/index.ts'
import { TeamAccessSection } from '../../../publishing/index.ts'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import { loadCapabilities } from './capabilities.ts'
import { SiteFrame } from './SiteFrame.tsx'

const PLUGIN_PAGE = 'https://wordpress.org/plugins/the-events-calendar/'

/** The tools for a WordPress site. */
export function SiteDashboard(props: SiteScreenProps) {
  const { goTo, site } = props
  const check = useLoad(
    ['site-capabilities', site.id],
    (signal) => loadCapabilities(site.id, signal),
    { reloadOn: ['websites'], keepForAnHour: true },
  )
  usePanelAdapter({
    view: 'website:dashboard',
    selected: { site_id: site.id },
    loading: check.loading,
  })
  const found = check.data?.capabilities
  return (
    <SiteFrame
      screen={props}
      title={site.site_name || site.site_url}
      subject={`dashboard ${site.id}`}
      backLabel="Back to WordPress sites"
      onBack={() => goTo('wordpress')}
      onRefresh={check.reload}
      refreshing={check.refreshing}
    >
      <TeamAccessSection type="wordpress_site" resourceId={site.id} />
      <Failures load={check} />
      <Cards size="wide" aria-label="What you can do here">
        <Capability
          title="Blog"
          status="Available now"
          action={<Button onClick={() => goTo('blog', site)}>Manage Posts</Button>}
        >
          Manage scheduled posts, generated drafts, approvals, publishing, programs, calendar, and
          history.
        </Capability>
        <Capability
          title="Pages"
          status="Available now"
          action={<Button onClick={() => goTo('pages', site)}>Manage Pages</Button>}
        >
          Create verified standard-editor pages, clone and localize existing pages, and optionally
          add pages to a site menu after confirmation.
        </Capability>
        {check.data && (
          <EventsCapability
            isThere={found?.events.available ?? false}
            address={found?.events.install_url || PLUGIN_PAGE}
            onOpen={() => goTo('events', site)}
          />
        )}
      </Cards>
      {check.loading && (
        <Hint>
          <Spinner /> Checking site capabilities...
        </Hint>
      )}
      {found && (
        <Hint>
          Capability checks are cached for about {found.cache_ttl_minutes || 10} minutes per site.
        </Hint>
      )}
    </SiteFrame>
  )
}

interface EventsCapabilityProps {
  isThere: boolean
  /** Where to get the events plugin. */
  address: string
  onOpen: () => void
}

const EventsCapability = ({ isThere, address, onOpen }: EventsCapabilityProps) =>
  isThere ? (
    <Capability
      title="Events"
      status="Available now"
      action={<Button onClick={onOpen}>Manage Events</Button>}
    >
      Create verified events through The Events Calendar REST API with site timezone handling and
      supplied images.
    </Capability>
  ) : (
    <Capability
      title="Events"
      status="Plugin not detected"
      isThere={false}
      action={<OutsideLink href={address}>Install The Events Calendar</OutsideLink>}
    >
      Requires The Events Calendar plugin with its REST API enabled.
    </Capability>
  )

interface CapabilityProps {
  title: string
  status: string
  isThere?: boolean
  action: ReactNode
  children: ReactNode
}

const Capability = ({ title, status, isThere = true, action, children }: CapabilityProps) => (
  <Card
    title={title}
    note={children}
    end={
      <Badge pill tone={isThere ? 'success' : 'neutral'}>
        {status}
      </Badge>
    }
    actions={action}
  />
)
