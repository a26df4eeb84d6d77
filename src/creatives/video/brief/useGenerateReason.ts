import { useStudio } from '../../panel/useStudio.ts'
import { isAudioDriven } from '../options.ts'
import { generateBlockReason, needsSpeech, serviceReason } from '../readiness.ts'
import { useProject, useVideo } from '../useVideo.ts'

/** Why no video can be planned now; empty when one can. */
export function useGenerateReason(): string {
  const { threadId } = useStudio()
  const { busy, options } = useVideo((state) => ({ busy: state.busy, options: state.options }))
  return useProject((project) => generateBlockReason({ project, options, threadId, busy }))
}

/** Why nothing can be asked of the service now; empty when it can. */
export function useServiceReason(): string {
  const { threadId } = useStudio()
  return useVideo(({ busy, options }) =>
    busy ? 'Finishing the current action…' : serviceReason({ options, threadId }),
  )
}

/** The words have to be recorded before there can be a video. */
export function useNeedsSpeech(): boolean {
  const options = useVideo((state) => state.options)
  return useProject((project) => needsSpeech(project, options))
}

/** An approved recording drives the pictures. */
export function useIsDriven(): boolean {
  const options = useVideo((state) => state.options)
  return useProject((project) => isAudioDriven(project, options))
}
