import { useReloadOn, usePanelAdapter } from '../../kit/context/index.ts'
import { videoFacts } from './facts.ts'
import { refreshVideo } from './studio/refreshVideo.ts'
import { useVideoStudio } from './useVideo.ts'

/**
 * Tells the assistant about the open video, and reloads the video when the assistant has changed
 * it.
 */
export function useAssistantFacts(isShown: boolean): void {
  const studio = useVideoStudio()
  usePanelAdapter(isShown ? videoFacts(studio) : {})
  useReloadOn(isShown ? ['creatives'] : undefined, (isStillValid) =>
    refreshVideo(studio, isStillValid),
  )
}
