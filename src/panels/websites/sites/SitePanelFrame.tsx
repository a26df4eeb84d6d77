import type { ComponentProps } from 'react'
import { HintText, NewTabLink, PanelFrame } from '../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import type { WordPressSite } from '../../../kit/panels/index.ts'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import './sites.css'

type FrameProps = ComponentProps<typeof PanelFrame>

type WebsiteManagerFrameProps = Omit<FrameProps, 'toolGroup' | 'icon' | 'label'>

/** The panel's frame with its header, for all views of the Website Manager. */
export const WebsiteManagerFrame = (props: WebsiteManagerFrameProps) => (
  <PanelFrame {...props} toolGroup="publishing" icon="globe" label="Website Manager" />
)

interface SiteFrameProps extends Omit<WebsiteManagerFrameProps, 'isOpen' | 'onClose'> {
  screen: SiteScreenProps
}

/** The panel's frame for views about one site. Its back button leads to the site's dashboard. */
export function SitePanelFrame({ screen, ...props }: SiteFrameProps) {
  const { frame, goTo, site } = screen
  return (
    <WebsiteManagerFrame
      {...frame}
      note={<NewTabLink href={parseWebsiteUrl(site.site_url)}>{site.site_url}</NewTabLink>}
      backLabel="Back to site dashboard"
      onBack={() => goTo('dashboard', site)}
      {...props}
    />
  )
}

/** If the user can only view the site, explains why the buttons are disabled. */
export const ViewOnlyHint = ({ site }: { site: WordPressSite }) =>
  !site.can_work && (
    <HintText>View only. Ask an administrator for Work access to make changes.</HintText>
  )
