import { useEffect } from 'react'
import { Toolbar } from '../../../kit/ui/index.ts'
import { useProject, useVideoStudio } from '../useVideo.ts'
import { FullBrief } from './FullBrief.tsx'
import { SaveVideoBriefButton } from './GenerateButtons.tsx'
import { VideoReadinessChecklist } from './Readiness.tsx'
import { SimpleVideoSteps } from './SimpleVideoSteps.tsx'

/** The Brief tab: the video's content and all of its settings. */
export function VideoBriefTab() {
  const studio = useVideoStudio()
  const isSimple = useProject(({ production }) => production.workflow === 'simple')
  useEffect(
    // When the user leaves this tab, reset the requests to expand a section. Otherwise, the section
    // would expand again on their return.
    () => () => studio.set({ soundOpenRequests: 0, referenceOpenRequests: 0 }),
    [studio],
  )
  return (
    <div className="qv-video-brief" data-panel-section="Video brief">
      {isSimple ? <SimpleVideoSteps /> : <FullBrief />}
      <VideoReadinessChecklist />
      <Toolbar role="group" aria-label="Save at end of video brief">
        <SaveVideoBriefButton isNext={false} />
      </Toolbar>
    </div>
  )
}
