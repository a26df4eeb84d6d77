import { useReloadOnResourceChange, usePanelAdapter } from '../../kit/context/index.ts'
import { getVideoAssistantContext } from './getVideoAssistantContext.ts'
import { refreshBriefAndRenders } from './studio/refreshBriefAndRenders.ts'
import { useVideoStudio } from './useVideo.ts'

/**
 * Tells the assistant about the open video, and reloads the video when the assistant has changed
 * it.
 */
export function useSyncVideoWithAssistant(isShown: boolean): void {
  const studio = useVideoStudio()
  usePanelAdapter(isShown ? getVideoAssistantContext(studio) : {})
  useReloadOnResourceChange(isShown ? ['creatives'] : undefined, (canDisplayNewData) =>
    refreshBriefAndRenders(studio, canDisplayNewData),
  )
}
