import { useId } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChatState.tsx'

const OUTCOMES: Readonly<Record<string, string>> = {
  succeeded: 'Completed with verified research receipts',
  partial: 'Partial report available — open for completion details',
  cancelled: 'Research stopped — preserved work is available',
}
const UNFINISHED = 'Research could not finish — open the preserved status receipt'

/** Card below an answer from deep research. Opens the panel with its details. */
export function DeepResearchReportCard({ message }: { message: ChatMessage }) {
  const { research } = useChatStore()
  const heading = useId()
  const { operation_uuid: operation, web_research_background_status: status } =
    message.toolMeta ?? {}
  if (!operation || !status || status === 'queued') return null
  return (
    <section className="qv-research-report qv-shape-container" aria-labelledby={heading}>
      <div>
        <h3 id={heading}>Deep Research report</h3>
        <p>{OUTCOMES[status] ?? UNFINISHED}</p>
      </div>
      <Button size="small" onClick={() => void research.selectResearchOperation(operation)}>
        Open research panel
      </Button>
    </section>
  )
}
