import { useStudio } from '../../panel/useStudio.ts'
import { isAudioDrivenVideo } from '../options.ts'
import {
  generateBlockReason,
  isRequiredRecordingMissing,
  getVideoServiceUnavailableReason,
} from '../readiness.ts'
import { useBrief, useVideo } from '../useVideo.ts'

/** Returns why no video can be generated yet, or an empty string if one can. */
export function useGenerationBlockReason(): string {
  const { threadId } = useStudio()
  const { busy, options } = useVideo((state) => ({ busy: state.busy, options: state.options }))
  return useBrief((project) => generateBlockReason({ project, options, threadId, busy }))
}

/**
 * Returns why the video service can't take requests at the moment, or an empty string if it can.
 */
export function useVideoServiceBlockReason(): string {
  const { threadId } = useStudio()
  return useVideo(({ busy, options }) =>
    busy
      ? 'Finishing the current action…'
      : getVideoServiceUnavailableReason({ options, threadId }),
  )
}

/** Returns whether the video's script has to be recorded before the video can be generated. */
export function useIsRequiredRecordingMissing(): boolean {
  const options = useVideo((state) => state.options)
  return useBrief((project) => isRequiredRecordingMissing(project, options))
}

/** Returns whether the footage is generated from the approved recording of the script. */
export function useIsAudioDriven(): boolean {
  const options = useVideo((state) => state.options)
  return useBrief((project) => isAudioDrivenVideo(project, options))
}
