import { useChatState, useChatStore } from '../../useChatState.tsx'
import { useDeepResearchState } from './useDeepResearchState.ts'
import './research-progress.css'

/** Button in the header that opens the research running in this conversation. */
export function ResearchProgressButton() {
  const { research } = useChatStore()
  const [first] = useDeepResearchState().active
  const isShown = useChatState(({ view }) => view === 'chat')
  if (!first || !isShown) return null
  return (
    <button
      type="button"
      className="qv-research-progress"
      aria-label="Open Deep Research progress"
      title="Deep Research is running"
      onClick={() => void research.selectResearchOperation(first.operation_uuid, first)}
    >
      <i className="qv-research-pulse" />
      <span>Research</span>
    </button>
  )
}
