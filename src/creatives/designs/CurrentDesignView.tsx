import { useEffect, useId, useRef } from 'react'
import { HintText, PanelTabs, findScrollContainer, ServiceDownload } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { useFocusViewOpenedFromRow } from '../kit/focusRememberedRow.ts'
import { useOpenDesignState, useStudio } from '../panel/useStudio.ts'
import { DESIGN_SECTION_LABELS, type SectionName } from './defineDesignStudioSection.ts'
import { getLastExportIfCurrent } from './download/exports.ts'
import { DownloadDialogs } from './download/DownloadDialogs.tsx'
import { DesignEditorToolbar } from './editor/DesignEditorToolbar.tsx'
import { useEditorShortcuts } from './editor/useEditorShortcuts.ts'
import { SECTIONS } from './registered.ts'
import { reloadVersionList } from './session/versions.ts'
import { useLoadDesignFonts } from './useLoadDesignFonts.ts'
import { ViewedVersionPreview } from './versions/ViewedVersionPreview.tsx'
import './open-design.css'

/** Sections of an open design that are available while one of its earlier versions is displayed. */
const VERSION_SECTIONS: readonly SectionName[] = ['Design', 'Review', 'Compare', 'Versions']

/** The editor of the open design, with a tab for each section. */
export function CurrentDesignView() {
  const { design, core } = useStudio()
  const { section, isViewingVersion } = useOpenDesignState((state) => ({
    section: state.section,
    isViewingVersion: state.viewedVersion !== null,
  }))
  const container = useRef<HTMLElement>(null)
  const titleId = useId()
  useFocusViewOpenedFromRow(container)
  useLoadDesignFonts()
  useLoadDesignVersions()
  useEditorShortcuts(core, container)
  useEffect(() => {
    findScrollContainer(container.current)?.scrollTo(0, 0)
  }, [section])
  const currentSection = SECTIONS.find(({ name }) => name === section) ?? SECTIONS[0]
  return (
    <section ref={container} tabIndex={-1} aria-labelledby={titleId} className="qv-open-design">
      <div className="qv-open-design-top">
        <DesignEditorToolbar titleId={titleId} />
        {SECTIONS.length > 1 && currentSection && (
          <PanelTabs
            label="Creative sections"
            value={currentSection.name}
            onChange={design.showSection}
            options={SECTIONS.map(({ name }) => ({
              value: name,
              label: DESIGN_SECTION_LABELS[name],
              disabled: isViewingVersion && !VERSION_SECTIONS.includes(name),
            }))}
          />
        )}
      </div>
      {isViewingVersion && section === 'Design' ? (
        <ViewedVersionPreview />
      ) : (
        currentSection && <currentSection.Content key={currentSection.name} />
      )}
      {section !== 'Design' && <LastExportDownload />}
      <DownloadDialogs />
    </section>
  )
}

function LastExportDownload() {
  const exportedFile = useOpenDesignState(getLastExportIfCurrent)
  if (!exportedFile) return null
  return (
    <HintText>
      <ServiceDownload
        tone="quiet"
        size="small"
        href={path`/api/files/${exportedFile.id}/download`}
      >
        Download last verified export
      </ServiceDownload>{' '}
      · Also in My Files → Outputs
    </HintText>
  )
}

/**
 * Loads the design's saved versions when the "Versions" section is opened, and once after each
 * save.
 */
function useLoadDesignVersions(): void {
  const { core } = useStudio()
  const { id, revision, isMissing, isShown } = useOpenDesignState(({ saved, section }) => ({
    id: saved?.id,
    revision: saved?.revision,
    isMissing: saved !== null && !saved.revisions,
    isShown: section === 'Versions',
  }))
  useEffect(() => {
    if (id && (isMissing || isShown)) void reloadVersionList(core)
  }, [core, id, revision, isMissing, isShown])
}
