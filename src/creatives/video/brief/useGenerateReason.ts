import { useStudio } from '../../panel/useStudio.ts'
import { generateBlockReason } from '../readiness.ts'
import { useProject, useVideo } from '../useVideo.ts'

/** Why no video can be planned now; empty when one can. */
export function useGenerateReason(): string {
  const { threadId } = useStudio()
  const { busy, options } = useVideo((state) => ({ busy: state.busy, options: state.options }))
  return useProject((project) => generateBlockReason({ project, options, threadId, busy }))
}
