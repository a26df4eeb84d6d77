import { use, type ComponentType } from 'react'
import {
  OpenContext,
  UnsavedInputContext,
  type UnsavedInputTracker,
} from '../../../../kit/context/index.ts'
import { FormSubmissionsSection } from '../forms/FormSubmissionsSection.tsx'
import { MediaLibrary } from '../media/MediaLibrary.tsx'
import { GeneratedSiteDrafts } from '../publishing/GeneratedSiteDrafts.tsx'
import { Articles, Events, WebsitePageList } from './Content.tsx'
import { getSectionLabel, type SectionKey, type SectionProps } from './sections.ts'
import { SeoSettingsList } from './SeoSettingsList.tsx'
import { SiteActivityLog } from './SiteActivityLog.tsx'
import { SiteMenuEditor } from './SiteMenuEditor.tsx'
import { SiteOverview } from './SiteOverview.tsx'
import { SiteTemplateSection } from './SiteTemplateSection.tsx'
import type { SectionView } from './workspaceNavigation.ts'

const SECTION_COMPONENTS: Record<SectionKey, ComponentType<SectionProps>> = {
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

interface SiteSectionProps extends Omit<SectionProps, 'openJobId'> {
  view: SectionView
  /** Whether a record is displayed in place of the section. */
  isHidden: boolean
  /** Tracks the unsaved input in this section. */
  unsavedInput: UnsavedInputTracker
}

/** The open section of a hosted website's workspace. */
export function SiteSection({ view, isHidden, unsavedInput, ...sectionProps }: SiteSectionProps) {
  const isPanelOpen = use(OpenContext)
  const SectionComponent = SECTION_COMPONENTS[view.section]
  return (
    <section
      role="group"
      // Tells screen reader users which section a button on the overview has opened.
      aria-label={getSectionLabel(view.section)}
      className="qv-site-section"
      hidden={isHidden}
    >
      {/* A hidden section counts as closed, because the user can't see its errors. */}
      <OpenContext value={isPanelOpen && !isHidden}>
        <UnsavedInputContext value={unsavedInput}>
          <SectionComponent {...sectionProps} openJobId={view.jobId} />
        </UnsavedInputContext>
      </OpenContext>
    </section>
  )
}
