import { use, useState, type ComponentType } from 'react'
import {
  OpenContext,
  UnsavedInputContext,
  useUnsavedInputTracker,
  type KeptForms,
} from '../../../../kit/context/index.ts'
import { useActionRunner } from '../../../../kit/data/index.ts'
import type { PanelProps } from '../../../../kit/panels/index.ts'
import { NewTabLink, PanelTabs, useToast } from '../../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import { WebsiteManagerFrame } from '../../sites/SitePanelFrame.tsx'
import { FormSubmissionsSection } from '../forms/FormSubmissionsSection.tsx'
import { MediaLibrary } from '../media/MediaLibrary.tsx'
import { createSiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import { SiteActivityLog } from './SiteActivityLog.tsx'
import { GeneratedSiteDrafts } from '../publishing/GeneratedSiteDrafts.tsx'
import { Articles, Events, WebsitePageList } from './Content.tsx'
import { createSectionForms } from './sectionForms.ts'
import { SiteMenuEditor } from './SiteMenuEditor.tsx'
import { SiteOverview } from './SiteOverview.tsx'
import { SECTIONS, getSectionLabel, type SectionKey, type SectionProps } from './sections.ts'
import { OpenedRecordEditor, getRecordEditorFrameProps } from './OpenedRecordEditor.tsx'
import { SeoSettingsList } from './SeoSettingsList.tsx'
import { SiteTemplateSection } from './SiteTemplateSection.tsx'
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

/** Components for the sections of the workspace. Sections without a component have no tab. */
const SECTION_COMPONENTS: Partial<Record<SectionKey, ComponentType<SectionProps>>> = {
  overview: SiteOverview,
  pages: WebsitePageList,
  blog: Articles,
  events: Events,
  media: MediaLibrary,
  forms: FormSubmissionsSection,
  navigation: SiteMenuEditor,
  seo: SeoSettingsList,
  templates: SiteTemplateSection,
  jobs: GeneratedSiteDrafts,
  activity: SiteActivityLog,
}

const hasSectionComponent = (section: string) => Object.hasOwn(SECTION_COMPONENTS, section)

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
  const isOpen = use(OpenContext)
  const toast = useToast(10_000)
  const [forms] = useState(() => createSectionForms(site.id, keptForms))
  const { view, openSection, unsavedInSection } = useOpenSection(action.clearError)
  const openedRecord = useOpenedRecord()
  const { record } = openedRecord
  const header = record
    ? { ...getRecordEditorFrameProps(record, site), onBack: openedRecord.confirmAndClose }
    : { ...getSectionFrameProps(view, site), onBack }
  const [scrollPositions] = useState(() => new Map<string, number>())
  const SectionComponent = SECTION_COMPONENTS[view.section] ?? SiteOverview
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
            options={SECTIONS.filter(({ value }) => hasSectionComponent(value))}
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
      {/*
        The section stays mounted while a record is open, so that back navigation restores it. It
        counts as closed then, because the user can't see its errors.
      */}
      <section
        key={view.visit}
        role="group"
        // Tells screen reader users which section a button on the overview has opened.
        aria-label={getSectionLabel(view.section)}
        className="qv-site-section"
        hidden={record !== null}
      >
        <OpenContext value={isOpen && record === null}>
          <UnsavedInputContext value={unsavedInSection}>
            <SectionComponent
              site={site}
              connection={connection}
              action={action}
              toast={toast}
              openSection={openSection}
              openJobId={view.jobId}
              hasSection={hasSectionComponent}
              forms={forms}
              openRecord={openedRecord.open}
            />
          </UnsavedInputContext>
        </OpenContext>
      </section>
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
