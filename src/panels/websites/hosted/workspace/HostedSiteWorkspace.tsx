import { useState } from 'react'
import {
  UnsavedInputContext,
  useUnsavedInputTracker,
  type KeptForms,
} from '../../../../kit/context/index.ts'
import { useActionRunner } from '../../../../kit/data/index.ts'
import type { PanelProps } from '../../../../kit/panels/index.ts'
import { NewTabLink, PanelTabs, useToast } from '../../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import { WebsiteManagerFrame } from '../../sites/SitePanelFrame.tsx'
import { createSiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import { createSectionForms } from './sectionForms.ts'
import { SECTIONS } from './sections.ts'
import { SiteSection } from './SiteSection.tsx'
import { OpenedRecordEditor, getRecordEditorFrameProps } from './OpenedRecordEditor.tsx'
import { useOpenedRecord, useOpenSection, type SectionView } from './workspaceNavigation.ts'
import './workspace.css'

interface WorkspaceProps {
  /** Props that the workspace passes on to its `WebsiteManagerFrame`. */
  frame: PanelProps
  site: HostedSite
  /** Keeps the unsaved input of forms while another section is displayed. */
  keptForms: KeptForms
  onBack: () => void
}

/**
 * The workspace of a hosted website, with one tab per section. Going back to all websites asks about
 * any unsaved input. Switching to another section, or closing a record, only asks about the input in
 * there, so these have trackers of their own.
 */
export function HostedSiteWorkspace({ onBack, ...props }: WorkspaceProps) {
  const unsavedInput = useUnsavedInputTracker()
  return (
    <UnsavedInputContext value={unsavedInput}>
      <HostedSiteSections
        {...props}
        onBack={() => unsavedInput.confirmLeave(onBack, 'Discard unsaved changes?')}
      />
    </UnsavedInputContext>
  )
}

function HostedSiteSections({ frame, site, keptForms, onBack }: WorkspaceProps) {
  const [connection] = useState(() => createSiteConnection(site.id))
  const action = useActionRunner()
  const refreshAction = useActionRunner()
  const toast = useToast(10_000)
  const [forms] = useState(() => createSectionForms(site.id, keptForms))
  const { view, openSection, unsavedInSection } = useOpenSection(action.clearError)
  const openedRecord = useOpenedRecord()
  const { record } = openedRecord
  const header = record
    ? { ...getRecordEditorFrameProps(record, site), onBack: openedRecord.confirmAndClose }
    : { ...getSectionFrameProps(view, site), onBack }
  const [scrollPositions] = useState(() => new Map<string, number>())
  return (
    <WebsiteManagerFrame
      {...frame}
      {...header}
      scrollPositions={scrollPositions}
      onRefresh={() => void refreshAction.run('refresh', connection.refreshes.run)}
      refreshing={refreshAction.busy}
      refreshLabel="Refresh site view"
      subheader={
        !record && (
          <PanelTabs
            label="Site section"
            value={view.section}
            onChange={(section) => openSection(section)}
            options={SECTIONS}
          />
        )
      }
    >
      {record && (
        <UnsavedInputContext value={openedRecord.unsavedInput}>
          <OpenedRecordEditor
            record={record}
            site={site}
            connection={connection}
            toast={toast}
            onClose={() => openedRecord.closeIfOpen(record)}
            onCloseAfterApproval={() => openedRecord.confirmAndCloseIfOpen(record)}
          />
        </UnsavedInputContext>
      )}
      {/* The section stays mounted while a record is open, so that back navigation restores it. */}
      <SiteSection
        key={view.visit}
        view={view}
        isHidden={record !== null}
        unsavedInput={unsavedInSection}
        site={site}
        connection={connection}
        action={action}
        toast={toast}
        openSection={openSection}
        openRecord={openedRecord.open}
        forms={forms}
      />
    </WebsiteManagerFrame>
  )
}

/** Props for the panel's header while a section is displayed. */
const getSectionFrameProps = ({ section, visit }: SectionView, site: HostedSite) => ({
  title: site.site_name || site.site_url,
  note: (
    <NewTabLink href={parseWebsiteUrl(site.site_admin_url || `${site.site_url}/admin/`)}>
      Site admin
    </NewTabLink>
  ),
  scrollKey: `${section} ${visit}`,
  backLabel: 'Back to All Sites',
})
