import { useState, type ReactNode } from 'react'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  HintText,
  PanelFrame,
  ActionError,
  Section,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { formatLongDate, formatShortTime } from './dates.ts'
import { isPartialRoutineRun } from './partialRuns.ts'
import type { ReportedResult } from './reportedResult.ts'
import { ReportBody } from './ReportBody.tsx'
import { RoutineRunAttachments } from './RoutineRunAttachments.tsx'
import '../routines.css'

interface RoutineFindingsReportProps extends PanelProps {
  detail: ReportedResult
  onOpenFiles?: (() => void) | undefined
  /** Deletes or restores the result. The caller has to ask for confirmation if needed. */
  onDeleteOrRestore?: (() => void) | undefined
  busy?: boolean
  error?: string | null
  /** Displayed instead of the list of the run's files. */
  attachments?: ReactNode
  extraDetails?: ReactNode
}

const NO_OUTPUT = 'No output recorded.'

/**
 * Panel with the full report of one routine result. It is displayed instead of the list from which
 * it was opened.
 */
export default function RoutineFindingsReport(props: RoutineFindingsReportProps) {
  const {
    detail,
    onOpenFiles,
    onDeleteOrRestore,
    busy = false,
    error,
    attachments,
    extraDetails,
  } = props
  const { isOpen, onClose, inPanel, onBack, backLabel = 'Back to Routine Results' } = props
  const { run_id: runId, memory_value: value, summary, created_at: time } = detail
  /** The result that is displayed as plain text. Others are formatted. */
  const [plainTextResultKey, setPlainTextResultKey] = useState<string | null>(null)
  const resultKey = `${detail.memory_id} ${runId}`
  const isPlain = plainTextResultKey === resultKey
  const reportUrl = runId ? path`/api/routines/runs/${runId}/report.pdf` : null
  return (
    <PanelFrame
      isOpen={isOpen}
      onClose={onClose}
      {...(inPanel !== undefined && { inPanel })}
      onBack={onBack}
      backLabel={backLabel}
      toolGroup="automation"
      icon="refresh"
      title={detail.routine_name || 'Routine'}
      note={runId ? `Result · Run #${runId}` : 'Result'}
      noteLabel="Routine findings information"
      scrollKey={resultKey}
    >
      {formatLongDate(time) && (
        <HintText>
          {formatLongDate(time)} · {formatShortTime(time)}
        </HintText>
      )}
      <div className="qv-routine-tools" role="group" aria-label="Report actions">
        {reportUrl && <ServiceDownload href={reportUrl}>Download report</ServiceDownload>}
        <Button icon="file" onClick={() => setPlainTextResultKey(isPlain ? null : resultKey)}>
          {isPlain ? 'Formatted view' : 'Read as plain text'}
        </Button>
        {onOpenFiles && (
          <Button icon="folder" onClick={onOpenFiles}>
            Open Files
          </Button>
        )}
      </div>
      {(reportUrl || (detail.can_manage && onDeleteOrRestore)) && (
        <Section title="Result details & audit" hidesTitleFromAssistant>
          <div className="qv-routine-tools">
            {reportUrl && (
              <ServiceDownload href={`${reportUrl}?audit=1`}>Download audit bundle</ServiceDownload>
            )}
            {detail.can_manage && onDeleteOrRestore && (
              <Button
                tone={detail.archived_at ? 'secondary' : 'danger'}
                busy={busy}
                onClick={onDeleteOrRestore}
              >
                {detail.archived_at ? 'Restore result' : 'Delete result'}
              </Button>
            )}
          </div>
        </Section>
      )}
      {attachments ?? <RoutineRunAttachments runId={runId} />}
      {extraDetails}
      <ActionError>{error}</ActionError>
      <ReportBody
        isPlain={isPlain}
        isPartial={isPartialRoutineRun(detail.run_status, detail.error_message, value)}
        text={detail.rendered_output || value || summary || NO_OUTPUT}
        savedText={value || summary || NO_OUTPUT}
      />
    </PanelFrame>
  )
}
