/*
 * Connects the reference uploader to the open brief and to the shared state of the video studio.
 * References, the main picture and its role are read from the project and passed down; changes
 * come back through one handler that updates the draft. Only the choice of list view is local, so
 * it is lost when the component unmounts. Changes are accepted only while the brief that was open
 * on mounting is still the open one.
 */
import { useState } from 'react'
import {
  Button,
  HelpTrigger,
  Section,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import {
  ReferenceUploader,
  type ReferenceUploaderProps,
} from '../../references/ReferenceUploader.tsx'
import { getReferenceFilePolicy } from '../options.ts'
import { replaceProjectReferences } from '../editProject.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'

/** Lets the user attach reference files to the open video brief. */
export function VideoBriefReferences() {
  const studio = useVideoStudio()
  const { threadId } = useStudio()
  const [view, setView] = useState<ListView>('list')
  const readOnly = useIsBriefReadOnly()
  // `openSignal` is a click count rather than a flag, so a further click can be noticed even if
  // the section was opened before.
  const { busy, policy, openSignal } = useVideo((state) => ({
    busy: state.busy,
    policy: getReferenceFilePolicy(state.options),
    openSignal: state.openReferencesClickCount,
  }))
  const { references, sourceId, sourceRole } = useBrief((project) => ({
    references: project.references,
    sourceId: project.source_file_id,
    sourceRole: project.production.source_role,
  }))
  // An upload belongs to the video brief in which it was started. This check makes sure that
  // another brief never receives the files.
  const [isSameBrief] = useState(() => studio.brief.createSameItemCheck())
  // The check was created once, on mounting. `VideoEditor` remounts the tab when another video is
  // opened, so the new instance gets its own check, while a late upload still calls the old
  // handler and is dropped. A change may omit `updateReferences`, for example to pass only a new
  // `sourceId`; the project's current references are then kept. The new list is computed from the
  // project inside the updater, so files added since the upload started aren't overwritten by an
  // older list.
  const changeReferences: ReferenceUploaderProps['onChange'] = (change) => {
    if (!isSameBrief()) return
    studio.changeDraft((project) => {
      const newReferences = change.updateReferences?.(project.references) ?? project.references
      return replaceProjectReferences(project, newReferences, change.sourceId)
    })
  }
  return (
    <Section
      title={`Reference images, video & audio · ${references.length}`}
      hidesTitleFromAssistant
      openSignal={openSignal}
      mountOnOpen
    >
      <div className="qv-video-references" data-view={view}>
        <Toolbar>
          <ViewSwitch label="Reference view" view={view} onChange={setView} />
          <HelpTrigger title="References" label="Help">
            Attach examples and explain how to use them. A chosen image can guide generation; sample
            video and voice recordings guide planning and are not inserted automatically.
          </HelpTrigger>
          {references.length > 0 && (
            <Button
              size="small"
              icon="sparkles"
              disabled={busy}
              onClick={() => void askVideoAssistant(studio, 'references')}
            >
              Review references with Quorvin
            </Button>
          )}
        </Toolbar>
        <ReferenceUploader
          references={references}
          sourceId={sourceId}
          sourceRole={sourceRole}
          busy={busy}
          readOnly={readOnly}
          threadId={threadId}
          policy={policy}
          onBusy={studio.setBusy}
          onMessage={(text) => studio.showNotice(text)}
          onChange={changeReferences}
        />
      </div>
    </Section>
  )
}
