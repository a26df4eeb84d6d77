import { useRef } from 'react'
import {
  Button,
  rowFocusProps,
  ActionError,
  ServiceDownload,
  useEscapeHandler,
} from '../../../kit/ui/index.ts'
import { isSafeLinkHref } from '../../../lib/urls.ts'
import { isResearchFinished } from '../../engine/background/researchStatus.ts'
import type { DeepResearchPanelProps } from './DeepResearchPanel.tsx'

interface ResearchActionsProps extends DeepResearchPanelProps {
  isStopping: boolean
  /** Whether the user is being asked how to stop the research run. */
  isConfirmingStop: boolean
  onAsk: (isAsking: boolean) => void
}

/** The actions for a research run: stop it or, when it has ended, keep its report. */
export const ResearchActions = (props: ResearchActionsProps) => (
  <div className="qv-research-actions">
    <ActionError>{props.actionError}</ActionError>
    {/* Keeps focus in the row when its buttons are replaced. */}
    <div {...rowFocusProps}>
      {isResearchFinished(props.research) ? (
        <ResearchReportActions {...props} />
      ) : (
        <StopResearchActions {...props} />
      )}
    </div>
  </div>
)

function ResearchReportActions({
  research,
  savingPdf,
  onSavePdf,
  onOpenFiles,
}: ResearchActionsProps) {
  const { operation_uuid: operation, saved_pdf: pdf, can_save_pdf: canSave, answer } = research
  if (pdf)
    return (
      <div>
        {isSafeLinkHref(pdf.download_url) ? (
          <ServiceDownload tone="primary" href={pdf.download_url}>
            Download PDF
          </ServiceDownload>
        ) : (
          <span>The PDF is in your Files.</span>
        )}
        <Button icon="folder" onClick={onOpenFiles}>
          Open in Files
        </Button>
      </div>
    )
  if (canSave === false)
    return (
      <p>
        The research owner can save this report to their Files. You can still review the shared
        report here.
      </p>
    )
  return (
    <div>
      <Button
        tone="primary"
        icon="save"
        busy={savingPdf}
        disabled={!answer}
        onClick={() => onSavePdf(operation)}
      >
        {savingPdf ? 'Saving PDF…' : 'Save PDF to Files'}
      </Button>
    </div>
  )
}

function StopResearchActions(props: ResearchActionsProps) {
  const { research, isOpen, isStopping, isConfirmingStop, onAsk, onCancel } = props
  const isOpenQuestion = isConfirmingStop && !isStopping
  const dismissStopPrompt = () => onAsk(false)
  const question = useRef<HTMLDivElement>(null)
  useEscapeHandler(isOpen && isOpenQuestion, dismissStopPrompt, question)
  const stopResearch = (summarize: boolean) => {
    onAsk(false)
    onCancel(research.operation_uuid, summarize)
  }
  if (!isOpenQuestion)
    return (
      <div>
        <Button icon="stop" busy={isStopping} onClick={() => onAsk(true)}>
          {isStopping ? 'Stop requested' : 'Cancel research'}
        </Button>
      </div>
    )
  return (
    <div ref={question} role="group" aria-label="Stop research">
      <p>
        Are you sure you want to stop? The work already completed cannot be unspent. Would you like
        me to summarize what I have so far?
      </p>
      <Button tone="primary" onClick={() => stopResearch(true)}>
        Stop and summarize
      </Button>
      <Button onClick={() => stopResearch(false)}>Stop without summary</Button>
      <Button tone="quiet" onClick={dismissStopPrompt}>
        Keep researching
      </Button>
    </div>
  )
}
