import { useReloadOn, usePanelAdapter } from '../../kit/context/index.ts'
import { getVideoPanelContext } from './getVideoPanelContext.ts'
import { refreshVideo } from './studio/refreshVideo.ts'
import { useVideoStudio } from './useVideo.ts'

/**
 * Tells the assistant about the open video, and reloads the video when the assistant has changed
 * it.
 */
export function useReportVideoToAssistant(isShown: boolean): void {
  const studio = useVideoStudio()
  usePanelAdapter(isShown ? getVideoPanelContext(studio) : {})
  useReloadOn(isShown ? ['creatives'] : undefined, (isStillValid) =>
    refreshVideo(studio, isStillValid),
  )
}
