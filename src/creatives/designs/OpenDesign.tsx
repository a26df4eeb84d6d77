/*
 * Renders the open design: a bar and section tabs on top, the content of the current section, and
 * the download dialogs. The current section is kept in the design state and not here, so a tab
 * only calls `design.showSection`, and the new value comes back through `useDesign`. While an
 * earlier version is viewed, `SavedVersion` takes the place of the Design content, and tabs
 * outside `OF_VERSIONS` are disabled. The version list is loaded by a hook beside the rendering,
 * so sections can be switched without waiting for it.
 */
import { useEffect, useId, useRef } from 'react'
import { Hint, PanelTabs, scrollerOf, ServiceDownload } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { useArrival } from '../kit/returnToRow.ts'
import { useDesign, useStudio, useStudioCore } from '../panel/useStudio.ts'
import { DESIGN_SECTIONS, type SectionName } from './defineSection.ts'
import { lastExport } from './download/exports.ts'
import { DownloadDialogs } from './download/DownloadDialogs.tsx'
import { EditorBar } from './editor/EditorBar.tsx'
import { useEditorKeys } from './editor/useEditorKeys.ts'
import { SECTIONS } from './registered.ts'
import { refreshVersions } from './session/versions.ts'
import { useDesignFonts } from './useDesignFonts.ts'
import { SavedVersion } from './versions/SavedVersion.tsx'
import './open-design.css'

/** Sections that are available while an earlier version is displayed. */
const OF_VERSIONS: readonly SectionName[] = ['Design', 'Review', 'Compare', 'Versions']

/** The editor of the open design, with a tab for each section. */
export function OpenDesign() {
  const { design } = useStudio()
  const core = useStudioCore()
  const { section, isViewed } = useDesign((open) => ({
    section: open.section,
    isViewed: open.viewedVersion !== null,
  }))
  const box = useRef<HTMLElement>(null)
  const title = useId()
  useArrival(box)
  useDesignFonts()
  useVersions()
  useEditorKeys(core, box)
  // All sections share one scroll container. Without this reset, a section opened from far down
  // another one would start in the middle.
  useEffect(() => {
    scrollerOf(box.current)?.scrollTo(0, 0)
  }, [section])
  // A section name that isn't registered falls back to the first section. With no sections
  // registered, `shown` is undefined, and neither tabs nor content appear.
  const shown = SECTIONS.find(({ name }) => name === section) ?? SECTIONS[0]
  return (
    <section ref={box} tabIndex={-1} aria-labelledby={title} className="qv-open-design">
      <div className="qv-open-design-top">
        <EditorBar titleId={title} />
        {SECTIONS.length > 1 && shown && (
          <PanelTabs
            label="Creative sections"
            value={shown.name}
            onChange={design.showSection}
            options={SECTIONS.map(({ name }) => ({
              value: name,
              label: DESIGN_SECTIONS[name],
              disabled: isViewed && !OF_VERSIONS.includes(name),
            }))}
          />
        )}
      </div>
      {isViewed && section === 'Design' ? (
        <SavedVersion />
      ) : (
        shown && <shown.Content key={shown.name} />
      )}
      {section !== 'Design' && <LastExport />}
      <DownloadDialogs />
    </section>
  )
}

function LastExport() {
  const last = useDesign(lastExport)
  if (!last) return null
  return (
    <Hint>
      <ServiceDownload tone="quiet" size="small" href={path`/api/files/${last.id}/download`}>
        Download last verified export
      </ServiceDownload>{' '}
      · Also in My Files → Outputs
    </Hint>
  )
}

/** Loads the list of versions when it is displayed, and once after each save. */
function useVersions(): void {
  const core = useStudioCore()
  // `isMissing` is true only for a design that has been saved but whose version list isn't loaded.
  // A design that was never saved has no id, so nothing is requested for it.
  const { id, revision, isMissing, isShown } = useDesign(({ saved, section }) => ({
    id: saved?.id,
    revision: saved?.revision,
    isMissing: saved !== null && !saved.revisions,
    isShown: section === 'Versions',
  }))
  // The effect doesn't read `revision`, but needs it as a dependency: a save that changes the
  // number from 4 to 5 reruns the effect and refreshes a displayed list.
  useEffect(() => {
    if (id && (isMissing || isShown)) void refreshVersions(core)
  }, [core, id, revision, isMissing, isShown])
}
