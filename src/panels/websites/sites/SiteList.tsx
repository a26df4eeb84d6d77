import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { WordPressSite } from '../../../kit/panels/index.ts'
import {
  Button,
  Card,
  Cards,
  EmptyState,
  ListStates,
  OutsideLink,
  Stat,
  Stats,
  Toolbar,
  ToolHint,
} from '../../../kit/ui/index.ts'
import { webAddress } from '../../../lib/urls.ts'
import { TeamAccessSection } from '../../../publishing/index.ts'
import type { ScreenProps } from '../WebsiteManagerPanel.tsx'
import { WebsiteFrame } from './SiteFrame.tsx'
import { useSites } from './useSites.ts'
import './sites.css'

/** The WordPress sites that the company has connected. */
export function SiteList({ host, goTo, hasScreen: _hasScreen, ...frame }: ScreenProps) {
  const list = useSites(frame.isOpen)
  usePanelAdapter({ view: 'website:wordpress', loading: list.loading })
  const mayAdd = list.data?.can_manage_connection !== false
  const addButton = (label: string) =>
    host.offers('blog_add_site') && (
      <Button
        tone="primary"
        icon="add"
        disabled={!mayAdd}
        title={mayAdd ? undefined : 'An administrator manages website connections'}
        onClick={() => host.step('blog_add_site', { backTo: 'website' })}
      >
        {label}
      </Button>
    )
  const sites = list.data?.sites ?? []
  const add = sites.length > 0 && addButton('Add WordPress Site')
  return (
    <WebsiteFrame
      {...frame}
      title="Website Manager"
      note="Manage multiple WordPress sites and Quorvin powered sites"
      subject="wordpress"
      onRefresh={list.reload}
      refreshing={list.refreshing}
    >
      <ToolHint tool="website-manager" />
      {(add || host.offers('blogs')) && (
        <Toolbar>
          {add}
          {host.offers('blogs') && (
            <Button tone="quiet" onClick={() => host.step('blogs', { backTo: 'website' })}>
              Blog Manager
            </Button>
          )}
        </Toolbar>
      )}
      <ListStates
        load={list}
        count={sites.length}
        shape="cards"
        empty={
          <EmptyState
            icon="globe"
            title="No WordPress sites are connected yet."
            action={addButton('Connect your first site')}
          />
        }
      >
        <Cards size="wide" aria-label="WordPress Sites">
          {sites.map((site) => (
            <SiteCard
              key={site.id}
              site={site}
              onOpen={() => goTo('dashboard', site)}
              onSettings={
                host.offers('blog_edit_site')
                  ? () => host.step('blog_edit_site', { siteId: site.id, backTo: 'website' })
                  : undefined
              }
            />
          ))}
        </Cards>
      </ListStates>
    </WebsiteFrame>
  )
}

interface SiteCardProps {
  site: WordPressSite
  onOpen: () => void
  onSettings: (() => void) | undefined
}

function SiteCard({ site, onOpen, onSettings }: SiteCardProps) {
  const mayChange = site.can_manage_connection
  return (
    <Card
      title={site.site_name || site.site_url}
      note={<OutsideLink href={webAddress(site.site_url)}>{site.site_url}</OutsideLink>}
      onOpen={onOpen}
      actions={
        onSettings && (
          <Button
            size="small"
            icon="settings"
            disabled={!mayChange}
            title={mayChange ? undefined : 'Connection settings are managed by an administrator'}
            onClick={onSettings}
          >
            Settings
          </Button>
        )
      }
    >
      <Stats className="qv-website-counts">
        <Stat label="Scheduled" value={site.scheduled_count} />
        <Stat label="Review" value={site.review_count} />
        <Stat label="Published" value={site.published_count} />
      </Stats>
      <TeamAccessSection type="wordpress_site" resourceId={site.id} />
    </Card>
  )
}
