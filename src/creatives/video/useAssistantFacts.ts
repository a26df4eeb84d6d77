import { useReloadOn, usePanelAdapter } from '../../kit/context/index.ts'
import { videoFacts } from './facts.ts'
import { refreshVideo } from './studio/refreshVideo.ts'
import { useVideoStudio } from './useVideo.ts'

/** What the assistant knows of the open video, and what becomes of it when the assistant changes it. */
export function useAssistantFacts(isShown: boolean): void {
  const studio = useVideoStudio()
  usePanelAdapter(isShown ? videoFacts(studio) : {})
  useReloadOn(isShown ? ['creatives'] : undefined, (isStillValid) =>
    refreshVideo(studio, isStillValid),
  )
}
