import { useEffect } from 'react'
import { Toolbar } from '../../../kit/ui/index.ts'
import { useBrief, useVideoStudio } from '../useVideo.ts'
import { FullBrief } from './FullBrief.tsx'
import { SaveVideoBriefButton } from './GenerateButtons.tsx'
import { VideoReadinessChecklist } from './VideoReadinessChecklist.tsx'
import { SimpleVideoSteps } from './SimpleVideoSteps.tsx'

/** The Brief tab: the video's content and all of its settings. */
export function VideoBriefTab() {
  const studio = useVideoStudio()
  const isSimple = useBrief(({ production }) => production.workflow === 'simple')
  useEffect(
    // Each new click expands a section. Reset the numbers when the user leaves this tab, so that the
    // sections don't expand again when the user returns.
    () => () => studio.setState({ openSoundClickCount: 0, openReferencesClickCount: 0 }),
    [studio],
  )
  return (
    <div className="qv-video-brief" data-panel-section="Video brief">
      {isSimple ? <SimpleVideoSteps /> : <FullBrief />}
      <VideoReadinessChecklist />
      <Toolbar role="group" aria-label="Save at end of video brief">
        <SaveVideoBriefButton />
      </Toolbar>
    </div>
  )
}
