import { Button, PanelTabs, Toolbar } from '../../../kit/ui/index.ts'
import { StoryboardTab } from '../storyboard/StoryboardTab.tsx'
import type { VideoSection } from '../studio/createVideoStudio.ts'
import { requestRender } from '../studio/requestRender.ts'
import { saveVideo } from '../studio/saveBrief.ts'
import { useBrief, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { VersionsTab } from '../versions/VersionsTab.tsx'
import { BriefTab } from './BriefTab.tsx'
import { useGenerateReason } from './useGenerateReason.ts'

const SECTIONS: readonly { value: VideoSection; label: string }[] = [
  { value: 'Brief', label: 'Brief' },
  { value: 'Storyboard', label: 'Storyboard' },
  { value: 'Renders', label: 'Generated videos' },
]

/** The open brief with its sections. */
export function VideoEditor() {
  const studio = useVideoStudio()
  const { section, busy } = useVideo((state) => ({ section: state.section, busy: state.busy }))
  const isSimple = useProject(({ production }) => production.workflow === 'simple')
  const dirty = useBrief((brief) => brief.dirty)
  const reason = useGenerateReason()
  return (
    <>
      <PanelTabs
        label="Video sections"
        value={section}
        onChange={(next) => studio.set({ section: next })}
        options={SECTIONS.filter(
          // Ways of a finished movie lead there in both workflows.
          ({ value }) => !isSimple || value !== 'Storyboard' || section === value,
        )}
      />
      <Toolbar>
        <Button
          tone={dirty ? 'primary' : 'secondary'}
          disabled={!dirty || busy}
          onClick={() => void saveVideo(studio)}
        >
          {dirty ? 'Save video brief' : 'Brief saved'}
        </Button>
        <Button disabled={reason !== ''} onClick={() => void requestRender(studio)}>
          Generate video
        </Button>
      </Toolbar>
      {section === 'Brief' && <BriefTab />}
      {section === 'Storyboard' && <StoryboardTab />}
      {section === 'Renders' && <VersionsTab />}
    </>
  )
}
