import { useEffect } from 'react'
import { Toolbar } from '../../../kit/ui/index.ts'
import { useProject, useVideoStudio } from '../useVideo.ts'
import { FullBrief } from './FullBrief.tsx'
import { SaveBriefButton } from './GenerateButtons.tsx'
import { Readiness } from './Readiness.tsx'
import { SimpleVideoSteps } from './SimpleVideoSteps.tsx'

/** What the video is about, and all that it is made with. */
export function BriefTab() {
  const studio = useVideoStudio()
  const isSimple = useProject(({ production }) => production.workflow === 'simple')
  useEffect(
    // What was asked for has been shown: on the way back nothing opens by itself.
    () => () => studio.set({ soundPresses: 0, referencePresses: 0 }),
    [studio],
  )
  return (
    <div className="qv-video-brief" data-panel-section="Video brief">
      {isSimple ? <SimpleVideoSteps /> : <FullBrief />}
      <Readiness />
      <Toolbar role="group" aria-label="Save at end of video brief">
        <SaveBriefButton isNext={false} />
      </Toolbar>
    </div>
  )
}
