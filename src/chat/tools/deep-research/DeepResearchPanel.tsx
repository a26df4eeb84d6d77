import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { Markdown, PanelFrame, PanelTabs } from '../../../kit/ui/index.ts'
import { isResearchFinished } from '../../engine/background/researchStatus.ts'
import type { DeepResearchStatus } from '../../engine/records.ts'
import { ResearchProgress } from './ResearchProgress.tsx'
import { getResearchStatusLine, getResearchSubtitle } from './research.ts'
import { ResearchActions } from './ResearchActions.tsx'
import './deep-research.css'

export interface DeepResearchPanelProps {
  research: DeepResearchStatus
  isOpen: boolean
  /** Whether a request to stop the research run is pending. */
  isCancelling: boolean
  savingPdf: boolean
  /** Why the user's last action for the research run failed, such as stopping it. */
  actionError: string | null
  onClose: () => void
  onCancel: (operation: string, summarize: boolean) => void
  onSavePdf: (operation: string) => void
  onOpenFiles: () => void
}

type View = 'progress' | 'report'

export default function DeepResearchPanel(props: DeepResearchPanelProps) {
  const { research, isCancelling, onClose } = props
  const { operation_uuid: operation, status, answer } = research
  const isRunning = !isResearchFinished(research)
  const [viewState, setViewState] = useState({
    runAndStatus: '',
    view: 'progress' as View,
    isConfirmingStop: false,
  })
  // Switch to the report when the run ends. Until then, keep the view that the user has selected.
  const runAndStatus = `${operation} ${status}`
  if (viewState.runAndStatus !== runAndStatus)
    setViewState({
      runAndStatus,
      view: isRunning ? 'progress' : 'report',
      isConfirmingStop: false,
    })
  const { view } = viewState
  usePanelAdapter({ view })

  const isStopping = research.cancel_requested || status === 'cancelling' || isCancelling
  return (
    <PanelFrame
      isOpen
      className="qv-research"
      label="Deep Research"
      eyebrow={
        <>
          {isRunning && <i className="qv-research-pulse" />}
          {getResearchStatusLine(research, isStopping)}
        </>
      }
      title={research.thread_title || 'Research report'}
      note={getResearchSubtitle(research)}
      noteLabel="Panel information"
      onClose={onClose}
      closeLabel="Close Deep Research panel"
      subheader={
        <PanelTabs
          label="Deep Research views"
          value={view}
          onChange={(next) => setViewState({ ...viewState, view: next })}
          options={[
            { value: 'progress', label: 'Progress & sources' },
            { value: 'report', label: 'Report', disabled: !answer },
          ]}
        />
      }
      footer={
        <ResearchActions
          {...props}
          isStopping={isStopping}
          isConfirmingStop={viewState.isConfirmingStop}
          onAsk={(isAsking) => setViewState({ ...viewState, isConfirmingStop: isAsking })}
        />
      }
    >
      {view === 'progress' ? (
        <ResearchProgress research={research} />
      ) : answer ? (
        <Markdown text={answer} />
      ) : (
        <p className="qv-research-note">
          {isRunning
            ? 'The final report will appear here when synthesis is complete.'
            : 'No final report was produced; the progress and source receipt remain available.'}
        </p>
      )}
    </PanelFrame>
  )
}
