/*
 * Names the design a site uses and links to where it can be changed, in the site's own admin.
 * Nothing is edited here, so the one piece of data is the active design's name, loaded per site
 * and reloaded with the rest of the workspace.
 */
import {
  ErrorNotices,
  HintText,
  NewTabLink,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { useLoad, useReloadWithRefreshGroup } from '../../../../kit/data/index.ts'
import { object, text } from '../../../../lib/read.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import { STARTER_DOWNLOAD } from '../sites/hostedSites.ts'
import type { SectionProps } from './sections.ts'

const readTemplates = object({ active: text })

/** The site's current design, with links to change it. */
export function SiteTemplateSection({ site, connection }: SectionProps) {
  const load = useLoad(
    ['hosted-templates', site.id],
    (signal) => connection.read('templates', readTemplates, {}, signal),
    { reloadOn: ['websites'] },
  )
  // Lets the header's refresh button reload the name, for example after a change in the template
  // manager.
  useReloadWithRefreshGroup(connection.refreshes, load)
  // The load's state affects just the "Active" line and the error notices. The hint and both links
  // stay usable while the name loads or if that fails.
  return (
    <Section title="Design & templates" collapsible="never">
      <ErrorNotices loadState={load} />
      {load.loading && <p>Active: Loading…</p>}
      {load.data?.active && <p>Active: {load.data.active}</p>}
      <HintText>
        Create a compatible layout in Creatives → Web & App MockUps → QV site templates. Import the
        exported ZIP in the site admin to preview, activate or restore a previous design.
      </HintText>
      <Toolbar>
        <ServiceDownload size="small" href={STARTER_DOWNLOAD}>
          Download clean starter
        </ServiceDownload>
        <NewTabLink href={parseWebsiteUrl(`${site.site_url}/admin/templates.php`)}>
          Open template manager
        </NewTabLink>
      </Toolbar>
    </Section>
  )
}
