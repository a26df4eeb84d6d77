import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { WordPressSite } from '../../../kit/panels/index.ts'
import {
  Button,
  Card,
  Cards,
  InlineConfirmation,
  EmptyState,
  ListOrStatus,
  NewTabLink,
  StatisticCard,
  StatisticCards,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import { TeamAccessSection } from '../../../publishing/index.ts'
import type { ScreenProps } from '../WebsiteManagerPanel.tsx'
import { disconnectSite } from './connection.ts'
import { WebsiteManagerFrame } from './SitePanelFrame.tsx'
import { useWordPressSites } from './useWordPressSites.ts'

const DISCONNECTED =
  'Disconnected from Quorvin. Your WordPress website and published content remain intact.'

/** The WordPress sites that the company has connected. */
export function WordPressSiteList({ frame, host, goTo }: ScreenProps) {
  const list = useWordPressSites()
  usePanelAdapter({ view: 'website:wordpress', loading: list.loading })
  const toast = useToast(5000, 'Dismiss confirmation')
  const canAdd = list.data?.can_manage_connection !== false
  const renderAddWebsiteButton = (label: string) => (
    <Button
      tone="primary"
      icon="add"
      disabled={!canAdd}
      title={canAdd ? undefined : 'An administrator manages website connections'}
      onClick={() => host.openRelated('blog_add_site', { backTo: 'website' })}
    >
      {label}
    </Button>
  )
  const sites = list.data?.sites ?? []
  const isEmpty = list.data !== undefined && sites.length === 0
  return (
    <WebsiteManagerFrame
      {...frame}
      title="WordPress Sites"
      note="Pick the website Quorvin should work on. Multiple sites stay separated by site and account."
      scrollKey="wordpress"
      backLabel="Back to site types"
      onBack={() => goTo('chooser')}
      onRefresh={list.reload}
      refreshing={list.refreshing}
    >
      <Toolbar>
        {!isEmpty && renderAddWebsiteButton('Add WordPress Site')}
        <Button tone="quiet" onClick={() => host.openRelated('blogs', { backTo: 'website' })}>
          Blog Manager
        </Button>
      </Toolbar>
      <ListOrStatus
        loadState={list}
        count={sites.length}
        shape="cards"
        empty={
          <EmptyState
            icon="globe"
            title="No WordPress sites are connected yet."
            action={renderAddWebsiteButton('Connect your first site')}
          />
        }
      >
        <Cards size="wide" aria-label="WordPress Sites">
          {sites.map((site) => (
            <SiteCard
              key={site.id}
              site={site}
              onOpen={() => goTo('dashboard', site)}
              onDisconnect={async () => {
                await disconnectSite(site.id)
                toast(DISCONNECTED)
                await list.reload()
              }}
              onSettings={() =>
                host.openRelated('blog_edit_site', { siteId: site.id, backTo: 'website' })
              }
            />
          ))}
        </Cards>
      </ListOrStatus>
    </WebsiteManagerFrame>
  )
}

interface SiteCardProps {
  site: WordPressSite
  onOpen: () => void
  onDisconnect: () => Promise<void>
  onSettings: () => void
}

function SiteCard({ site, onOpen, onDisconnect, onSettings }: SiteCardProps) {
  const disabledProps = !site.can_manage_connection && {
    disabled: true,
    title: 'Connection settings are managed by an administrator',
  }
  return (
    <Card
      title={site.site_name || site.site_url}
      note={<NewTabLink href={parseWebsiteUrl(site.site_url)}>{site.site_url}</NewTabLink>}
      onOpen={onOpen}
      actions={
        <>
          <Button size="small" onClick={onOpen}>
            Open Dashboard
          </Button>
          <Button tone="quiet" size="small" icon="settings" {...disabledProps} onClick={onSettings}>
            Settings
          </Button>
          <InlineConfirmation
            question={`Disconnect ${site.site_name} from Quorvin? QV will forget its saved application password and stop future QV publishing work for this connection. Your WordPress website and content remain intact. Work already sent to WordPress cannot be recalled.`}
            confirmLabel="Confirm disconnect"
            recordName={site.site_name || site.site_url}
            hidesRow
            onConfirm={onDisconnect}
            trigger={(buttonProps) => (
              <Button tone="quiet" size="small" {...disabledProps} {...buttonProps}>
                Disconnect site
              </Button>
            )}
          />
          {/* This section loads later, so it is below the buttons to keep them from moving. */}
          <div className="qv-site-access">
            <TeamAccessSection type="wordpress_site" resourceId={site.id} />
          </div>
        </>
      }
    >
      <StatisticCards isCompact>
        <StatisticCard label="Scheduled" value={site.scheduled_count} />
        <StatisticCard label="Review" value={site.review_count} />
        <StatisticCard label="Published" value={site.published_count} />
      </StatisticCards>
    </Card>
  )
}
