import { useState } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  Badge,
  Button,
  ButtonLink,
  Card,
  Cards,
  HintText,
  List,
  ListOrStatus,
  Row,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import { TeamAccessSection } from '../../../../publishing/index.ts'
import { ConnectionRequestForm } from '../../sites/ConnectionRequestForm.tsx'
import { WebsiteManagerFrame } from '../../sites/SitePanelFrame.tsx'
import type { ScreenProps } from '../../WebsiteManagerPanel.tsx'
import { HostedSiteWorkspace } from '../workspace/HostedSiteWorkspace.tsx'
import { AdminPasswordSection } from './AdminPasswordSection.tsx'
import {
  isActiveRequest,
  STARTER_DOWNLOAD,
  getTemplateLabel,
  type HostedSite,
  type HostedSiteRequest,
  type Templates,
} from './hostedSites.ts'
import { RequestSiteForm } from './RequestSiteForm.tsx'
import { useHostedSites } from './useHostedSites.ts'
import './hosted-sites.css'

const SITE_REQUEST_FORM = 'site request'

/** The websites that the service hosts for the account, with a form to request a new one. */
export function HostedSites(props: ScreenProps) {
  const { frame, goTo, keptForms } = props
  const [openId, setOpenId] = useState<number | null>(null)
  // Expand the form if it has unsaved input from before.
  const [isFormOpen, setFormOpen] = useState(() => keptForms.has(SITE_REQUEST_FORM))
  const confirmLeave = useConfirmLeave()
  const list = useHostedSites()
  usePanelAdapter({ view: 'website:qvsites', loading: list.loading })
  const { sites = [], requests = [], templates = {} } = list.data ?? {}
  const openedSite = sites.find(({ id }) => id === openId)
  if (openedSite)
    return (
      <HostedSiteWorkspace
        key={openedSite.id}
        frame={frame}
        site={openedSite}
        keptForms={keptForms}
        onBack={() => setOpenId(null)}
      />
    )
  const activeRequests = requests.filter(isActiveRequest)
  /** Displayed next to the title of the collapsed form, once the sites have loaded. */
  const collapsedFormHint = list.data && (sites.length > 0 ? 'Expand' : 'Required')
  return (
    <WebsiteManagerFrame
      {...frame}
      title="Quorvin Sites"
      note="Manage your website content, form messages and publishing here, or ask Quorvin in chat."
      scrollKey="qvsites"
      backLabel="Back to site types"
      onBack={() => goTo('chooser')}
      onRefresh={list.reload}
      refreshing={list.refreshing}
    >
      {/* No message is needed if there are no sites, because the form below asks for the first one. */}
      <ListOrStatus loadState={list} count={sites.length} shape="cards" empty={<></>}>
        <Cards size="wide" aria-label="Quorvin Sites">
          {sites.map((site) => (
            <SiteCard
              key={site.id}
              site={site}
              template={getTemplateLabel(templates, site.template_key)}
              onOpen={() => confirmLeave(() => setOpenId(site.id))}
              onChanged={list.reload}
            />
          ))}
        </Cards>
      </ListOrStatus>
      {activeRequests.length > 0 && (
        <Section title="Active provisioning queue" collapsible="never">
          <List>
            {activeRequests.map((request) => (
              <Row
                key={request.id}
                title={request.business_name}
                note={describeSiteRequest(request, templates)}
                endContent={<Badge>{request.status}</Badge>}
              />
            ))}
          </List>
        </Section>
      )}
      <Section
        title="Request or clone a new standalone site"
        endContent={!isFormOpen && collapsedFormHint}
        initiallyOpen={isFormOpen}
        onOpen={() => setFormOpen(true)}
        onClose={() => setFormOpen(false)}
      >
        <HintText>
          Choose a starter template. Styling is managed in the builder admin; Quorvin chat can
          currently help with supported page sections and SEO content.
        </HintText>
        <RequestSiteForm
          templates={templates}
          keptForm={keptForms.getOrCreate(SITE_REQUEST_FORM)}
          onRequested={list.reload}
        />
      </Section>
      <Toolbar>
        <ServiceDownload tone="quiet" size="small" href={STARTER_DOWNLOAD}>
          Download clean starter
        </ServiceDownload>
      </Toolbar>
    </WebsiteManagerFrame>
  )
}

interface SiteCardProps {
  site: HostedSite
  template: string
  onOpen: () => void
  onChanged: () => Promise<unknown>
}

function SiteCard({ site, template, onOpen, onChanged }: SiteCardProps) {
  return (
    <Card
      title={site.site_name || site.site_url}
      note={site.site_url}
      endContent={site.status && <Badge>{site.status}</Badge>}
      onOpen={onOpen}
      actions={
        <>
          <Button size="small" onClick={onOpen}>
            Manage site
          </Button>
          <SiteLink address={site.site_url}>View website</SiteLink>
          <SiteLink address={site.site_admin_url}>Design & settings</SiteLink>
          <div className="qv-site-access">
            <TeamAccessSection type="qv_site" resourceId={site.id} />
          </div>
        </>
      }
    >
      <HintText>Template: {template}. Pages, articles, events, images and form messages.</HintText>
      {site.can_manage_connection && (
        <Section title="Connection & admin access" mountOnOpen>
          <ConnectionRequestForm siteId={site.id} />
          <AdminPasswordSection site={site} onChanged={onChanged} />
        </Section>
      )}
    </Card>
  )
}

const SiteLink = ({ address, children }: { address: string; children: string }) => (
  <ButtonLink tone="quiet" size="small" href={parseWebsiteUrl(address)}>
    {children}
  </ButtonLink>
)

const describeSiteRequest = (request: HostedSiteRequest, templates: Templates): string =>
  [
    getTemplateLabel(templates, request.template_key),
    request.contact_email,
    request.form_notification_email && `Form email: ${request.form_notification_email}`,
    request.google_analytics_measurement_id && `GA: ${request.google_analytics_measurement_id}`,
    request.current_website_url && `Current site: ${request.current_website_url}`,
    request.logo_original_name && `Logo uploaded: ${request.logo_original_name}`,
  ]
    .filter(Boolean)
    .join(' · ')
