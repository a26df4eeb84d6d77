import { ChevronDown } from 'lucide-react'
import {
  Button,
  HintText,
  Menu,
  Notice,
  PanelTabs,
  SegmentedControlField,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { mergeProductionSettings } from '../editProject.ts'
import type { VideoProduction } from '../project.ts'
import { StoryboardTab } from '../storyboard/StoryboardTab.tsx'
import { askVideoAssistant, discussVideoDraft } from '../studio/askAssistant.ts'
import type { VideoSection } from '../studio/videoState.ts'
import { exportBrief } from '../studio/exportBrief.ts'
import { openVideo, startNextVideoInSeries } from '../studio/openVideo.ts'
import { useBriefState, useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { RendersTab } from '../versions/RendersTab.tsx'
import { VideoBriefTab } from './VideoBriefTab.tsx'
import { useIsBriefReadOnly } from './fields.tsx'
import { GenerateVideoButton, ReviewAudioButton, SaveVideoBriefButton } from './GenerateButtons.tsx'
import { useGenerationBlockReason } from './readinessHooks.ts'
import './brief.css'

/** The tabs of the editor. In the code, the generated versions of a video are called renders. */
const SECTIONS: readonly { value: VideoSection; label: string }[] = [
  { value: 'Brief', label: 'Brief' },
  { value: 'Storyboard', label: 'Storyboard' },
  { value: 'Renders', label: 'Generated videos' },
]

/** The editor for the open video brief, with its tabs. */
export function VideoEditor() {
  const studio = useVideoStudio()
  const { section, briefOpenCount } = useVideo((state) => ({
    section: state.section,
    briefOpenCount: state.briefOpenCount,
  }))
  const isSimple = useBrief(({ production }) => production.workflow === 'simple')
  return (
    <>
      {/* Hide the workflow switch on the "Generated videos" tab, so that the movie is at the top. */}
      {section !== 'Renders' && <VideoWorkflowSwitch />}
      <div className="qv-video-editor-bar">
        <PanelTabs
          label="Video sections"
          value={section}
          onChange={(next) => studio.setState({ section: next })}
          options={SECTIONS.filter(
            // Hide the "Storyboard" tab in the "Simple video" workflow, unless it is open: a link
            // in a finished movie can lead there.
            ({ value }) => !isSimple || value !== 'Storyboard' || section === value,
          )}
        />
        <VideoEditorActions />
      </div>
      {/* `briefOpenCount` changes when another video is opened. The key then resets the tab. */}
      {section === 'Brief' && <VideoBriefTab key={briefOpenCount} />}
      {section === 'Storyboard' && <StoryboardTab />}
      {section === 'Renders' && <RendersTab />}
    </>
  )
}

const WORKFLOWS: readonly { value: VideoProduction['workflow']; label: string }[] = [
  { value: 'simple', label: 'Simple video' },
  { value: 'full', label: 'Full production' },
]

/**
 * Switches between "Simple video" and "Full production". Both edit the same brief, so switching
 * doesn't change any content.
 */
function VideoWorkflowSwitch() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const workflow = useBrief(({ production }) => production.workflow)
  const changeVideoWorkflow = (newWorkflow: VideoProduction['workflow']) => {
    // The previous form has already handled these clicks. Reset their numbers, so that the form of
    // the new workflow doesn't expand the same sections again.
    studio.setState({ openSoundClickCount: 0, openReferencesClickCount: 0 })
    studio.changeDraft((project) => mergeProductionSettings(project, { workflow: newWorkflow }))
    if (newWorkflow === 'simple' && studio.getState().section === 'Storyboard')
      studio.setState({ section: 'Brief' })
  }
  return (
    <div className="qv-video-workflow">
      <SegmentedControlField
        label="Creation workflow"
        hideLabel
        disabled={readOnly}
        value={workflow}
        onChange={changeVideoWorkflow}
        options={WORKFLOWS}
      />
      {workflow === 'full' && (
        <HintText>
          <strong>1. Describe</strong> your idea · <strong>2. Listen</strong> if using narration ·{' '}
          <strong>3. Review</strong> the plan · <strong>4. Generate</strong> and download. Switching
          workflows keeps your saved work.
        </HintText>
      )}
    </div>
  )
}

function VideoEditorActions() {
  const studio = useVideoStudio()
  const { busy, section, isAvailable } = useVideo((state) => ({
    busy: state.busy,
    section: state.section,
    isAvailable: state.options?.available !== false,
  }))
  const dirty = useBriefState((state) => state.dirty)
  const blockReason = useGenerationBlockReason()
  return (
    <>
      <Toolbar>
        <SaveVideoBriefButton isNextStep />
        <GenerateVideoButton />
        <Button
          size="small"
          tone="quiet"
          icon="sparkles"
          disabled={busy}
          onClick={() => void askVideoAssistant(studio, 'edit')}
        >
          Edit with Quorvin
        </Button>
        <MoreVideoActionsMenu />
        {/* While there are unsaved changes, the next step is to save them. */}
        <ReviewAudioButton isNextStep={!dirty} />
        <ExportedBriefDownload />
      </Toolbar>
      {section !== 'Renders' && (
        <HintText>
          {blockReason || '“Generate video” saves your changes, then shows you a plan to approve.'}
        </HintText>
      )}
      {!isAvailable && (
        <Notice tone="warning">
          Video rendering is unavailable under this account’s current settings. You can still work
          on the brief.
        </Notice>
      )}
    </>
  )
}

function MoreVideoActionsMenu() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const { id, dirty } = useBriefState((state) => ({ id: state.saved?.id, dirty: state.dirty }))
  const canUseSavedBrief = id !== undefined && !dirty && !busy
  return (
    <Menu
      label="More actions"
      align="start"
      trigger={(props) => (
        <Button {...props} size="small" tone="quiet" icon={<ChevronDown />}>
          More actions
        </Button>
      )}
      items={[
        { label: 'Discuss only', disabled: busy, onSelect: () => discussVideoDraft(studio) },
        {
          label: 'Next video in this series',
          disabled: !canUseSavedBrief,
          onSelect: () => startNextVideoInSeries(studio),
        },
        {
          label: 'Save brief export to My Files',
          disabled: !canUseSavedBrief,
          onSelect: () => void exportBrief(studio),
        },
        id !== undefined && {
          label: dirty ? 'Discard draft / reload' : 'Reload saved brief',
          disabled: busy,
          onSelect: () => void openVideo(studio, id),
        },
      ]}
    />
  )
}

function ExportedBriefDownload() {
  const file = useVideo((state) => state.exportedFileId)
  const dirty = useBriefState((state) => state.dirty)
  if (file === null || dirty) return null
  return (
    <>
      <ServiceDownload size="small" href={path`/api/files/${file}/download`}>
        Download verified video brief
      </ServiceDownload>
      <HintText as="span">Includes private production notes.</HintText>
    </>
  )
}
