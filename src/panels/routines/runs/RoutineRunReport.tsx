import { useState } from 'react'
import { UiIcon, type IconName } from '../../../kit/icons/index.ts'
import {
  Badge,
  Button,
  HintText,
  lazySection,
  Notice,
  Section,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ReportBody } from '../report/ReportBody.tsx'
import { RoutineRunAttachments } from '../report/RoutineRunAttachments.tsx'
import { AnnotatedTargetPdf } from './AnnotatedTargetPdf.tsx'
import { getRunOutcome } from './outcome.ts'
import { describeRunStatistics, getModelAttemptsIfSeveral } from './runDetails.ts'
import type { RunHistoryState } from './useRoutineRunHistory.ts'
import { RoutineRunSummary } from './RunCard.tsx'
import type { RoutineRun } from './runs.ts'

const ConformanceMatrixView = lazySection(() => import('./matrix/ConformanceMatrixView.tsx'), {
  label: 'Loading conformance matrix…',
})

interface RunReportProps {
  run: RoutineRun
  historyState: RunHistoryState
  onFiles: () => void
}

/** The full report of one run, with its documents and details. */
export function RoutineRunReport({ run, historyState, onFiles }: RunReportProps) {
  const { run_id, memory_value, rendered_output, output_preview, error_message } = run
  const [isPlain, setPlain] = useState(false)
  const { hasFailed, isPartial, isInFlight } = getRunOutcome(run)
  const savedReport = memory_value || output_preview
  const reportUrl = path`/api/routines/runs/${run_id}/report.pdf`
  return (
    <>
      <RoutineRunSummary run={run} historyState={historyState} />
      {run.conformance_artifact_id && <AnnotatedTargetPdf run={run} historyState={historyState} />}
      {run.conformance_matrix_status === 'completed' && <ConformanceMatrixView runId={run_id} />}
      <div className="qv-routine-tools" role="group" aria-label="Report actions">
        {savedReport && (
          <>
            <ServiceDownload href={reportUrl}>Download report</ServiceDownload>
            <Button icon="file" onClick={() => setPlain(!isPlain)}>
              {isPlain ? 'Formatted view' : 'Read as plain text'}
            </Button>
          </>
        )}
        <Button icon="folder" onClick={onFiles}>
          Open Files
        </Button>
      </div>
      <RoutineRunDetails
        run={run}
        historyState={historyState}
        auditBundleUrl={savedReport ? `${reportUrl}?audit=1` : null}
      />
      {/* Load the files again when the status changes: the run may have created some. */}
      <RoutineRunAttachments key={run.run_status} runId={run_id} />
      {savedReport ? (
        <ReportBody
          isPlain={isPlain}
          isPartial={isPartial}
          text={rendered_output || savedReport}
          savedText={savedReport}
        />
      ) : hasFailed ? (
        <Notice tone="error">
          <strong>Error:</strong> {error_message || 'Unknown failure — check Laravel logs'}
        </Notice>
      ) : (
        !isInFlight && (
          <HintText>
            No output recorded. Daily summaries preserve original reports; this run may predate that
            repair.
          </HintText>
        )
      )}
      <AiModelAttempts run={run} />
    </>
  )
}

interface DetailsProps {
  run: RoutineRun
  historyState: RunHistoryState
  auditBundleUrl: string | null
}

function RoutineRunDetails({ run, historyState, auditBundleUrl }: DetailsProps) {
  const { memory_id, archived_at } = run
  const { message } = getRunOutcome(run)
  return (
    <Section title="Run details & audit" hidesTitleFromAssistant>
      <HintText>{describeRunStatistics(run)}</HintText>
      {message && <p>{message}</p>}
      <div className="qv-routine-tools">
        {auditBundleUrl && (
          <ServiceDownload href={auditBundleUrl}>Download audit bundle</ServiceDownload>
        )}
        {memory_id && (
          <>
            {archived_at && (
              <Badge tone="error" title="This finding is deleted. Still searchable in chat.">
                deleted
              </Badge>
            )}
            <Button
              title={
                archived_at
                  ? 'Restore this finding to the runs list'
                  : 'Delete — hides this finding from the runs list but keeps it searchable in chat'
              }
              busy={historyState.action.isBusy(`finding ${memory_id}`)}
              onClick={() => historyState.toggleFindingArchived(run)}
            >
              {archived_at ? 'Restore finding' : 'Delete finding'}
            </Button>
          </>
        )}
      </div>
    </Section>
  )
}

const ATTEMPT_ICONS: Record<string, IconName | undefined> = {
  succeeded: 'check',
  failed: 'close',
  skipped: 'ban',
}

function AiModelAttempts({ run }: { run: RoutineRun }) {
  const attempts = getModelAttemptsIfSeveral(run)
  if (attempts.length === 0) return null
  return (
    <p className="qv-routine-attempts">
      Model attempts:
      {attempts.map(({ model, status, error }, at) => (
        <span key={at} title={error || status || 'unknown'} data-status={status}>
          {at > 0 && '→ '}
          <UiIcon name={ATTEMPT_ICONS[status] ?? 'help'} className="qv-text-icon" />{' '}
          {model || 'Unknown model'}
        </span>
      ))}
    </p>
  )
}
