import { type IconChoice } from '../../../kit/icons/index.ts'
import type { ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  BrandLogo,
  Card,
  Cards,
  ErrorNotices,
  HelpPopover,
  ToolHint,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { useHostedSites } from '../hosted/sites/useHostedSites.ts'
import { HINT, WELCOME } from '../intro.ts'
import type { ScreenProps } from '../WebsiteManagerPanel.tsx'
import { WebsiteManagerFrame } from './SitePanelFrame.tsx'
import { useWordPressSites } from './useWordPressSites.ts'

/** Lets the user choose between connected WordPress sites and hosted sites. */
export function SiteTypeChooser({ frame, goTo }: ScreenProps) {
  const wordPressSites = useWordPressSites()
  const hostedSites = useHostedSites()
  usePanelAdapter({
    view: 'website:chooser',
    loading: wordPressSites.loading || hostedSites.loading,
  })
  const hasNothing =
    wordPressSites.data?.sites.length === 0 &&
    hostedSites.data?.sites.length === 0 &&
    hostedSites.data.requests.length === 0 &&
    !wordPressSites.error &&
    !hostedSites.error
  return (
    <WebsiteManagerFrame
      {...frame}
      title="Website Manager"
      note="Manage multiple WordPress sites and Quorvin powered sites"
      scrollKey="chooser"
    >
      <ToolHint content={HINT} />
      {hasNothing && (
        <ToolWelcome
          content={WELCOME}
          actions={[{ label: 'Explore Quorvin Sites', onClick: () => goTo('qvsites') }]}
        />
      )}
      <ErrorNotices loadState={wordPressSites} />
      <ErrorNotices loadState={hostedSites} />
      <div className="qv-site-types-title">
        <h3>Choose a site type</h3>
        <HelpPopover variant="mobile-info" title="Choosing a site type">
          <p>
            Quorvin keeps each website separate so Blog, Pages, Events, and future update tools stay
            scoped to the right site.
          </p>
        </HelpPopover>
      </div>
      <Cards size="wide" aria-label="Site types">
        <SiteType
          logo="globe"
          title="WordPress Sites"
          action="Open WordPress Sites"
          onOpen={() => goTo('wordpress')}
        >
          Manage the complete Blog workspace plus verified Pages and Events workflows for each
          connected WordPress site.
        </SiteType>
        <SiteType
          logo={<BrandLogo className="qv-site-type-logo" />}
          title="Quorvin powered sites"
          action="Open Quorvin Sites"
          onOpen={() => goTo('qvsites')}
        >
          Open a linked standalone site or request a new Lanthorn Works-provisioned Quorvin Site.
        </SiteType>
      </Cards>
    </WebsiteManagerFrame>
  )
}

interface SiteTypeProps {
  logo: IconChoice
  title: string
  action: string
  onOpen: () => void
  children: ReactNode
}

const SiteType = ({ logo, title, action, onOpen, children }: SiteTypeProps) => (
  <Card startContent={logo} title={title} openLabel={action} note={children} onOpen={onOpen}>
    <span className="qv-site-type-action" aria-hidden="true">
      {action}
    </span>
  </Card>
)
