import { useEffect } from 'react'
import { Toolbar } from '../../../kit/ui/index.ts'
import { useBrief, useVideoStudio } from '../useVideo.ts'
import { FullBrief } from './FullBrief.tsx'
import { SaveVideoBriefButton } from './GenerateButtons.tsx'
import { VideoReadinessChecklist } from './Readiness.tsx'
import { SimpleVideoSteps } from './SimpleVideoSteps.tsx'

/** The Brief tab: the video's content and all of its settings. */
export function VideoBriefTab() {
  const studio = useVideoStudio()
  const isSimple = useBrief(({ production }) => production.workflow === 'simple')
  useEffect(
    // Each of these counters expands a section when it increases. Reset them when the user leaves
    // this tab, so that the sections don't expand again when the user returns.
    () => () => studio.set({ soundOpenSignal: 0, referencesOpenSignal: 0 }),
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
