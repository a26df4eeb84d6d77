import { Button, HintText, Notice, ServiceDownload } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import type { RunHistoryState } from './useRoutineRunHistory.ts'
import type { RoutineRun } from './runs.ts'

interface AnnotatedTargetProps {
  run: RoutineRun
  historyState: RunHistoryState
}

const LIMITATIONS: Record<string, string | undefined> = {
  declared_text_only:
    'This comparison used a declared text-only extraction for at least one visually dependent document. Spatial, graphical, topology, and placement claims were not verified from page images.',
  partial_visual:
    'Visual or extraction coverage was partial. Affected checks remain visible as Needs Reviewer Confirmation.',
}
/** Levels at which the results can't be relied on at all. */
const INVALID_LEVELS = ['manifest_invalid', 'failed']
const INVALID_EVIDENCE =
  'The pinned evidence is stale or invalid; do not treat this comparison as current.'

/**
 * The annotated PDF of a comparison: the checked document with clouds drawn around the deviations.
 */
export function AnnotatedTargetPdf({ run, historyState }: AnnotatedTargetProps) {
  const { conformance_degradation_level: level, conformance_degradation_reason: reason } = run
  const invalidCount = run.conformance_invalid_count
  return (
    <section className="qv-routine-target" aria-label="Annotated target PDF">
      {level && level !== 'none' && (
        <Notice tone={INVALID_LEVELS.includes(level) ? 'error' : 'warning'}>
          <strong>Evidence limitation:</strong> {LIMITATIONS[level] ?? INVALID_EVIDENCE} {reason}
        </Notice>
      )}
      <h3>Annotated target PDF</h3>
      <p>
        {run.conformance_anchored_count} clouded · {run.conformance_log_only_count} log-only
        {invalidCount > 0 && ` · ${formatCountWithNoun(invalidCount, 'invalid anchor')} refused`}
      </p>
      <div className="qv-routine-tools">
        <AnnotatedTargetPdfActions run={run} historyState={historyState} />
      </div>
      {run.conformance_annotation_status === 'failed' && run.conformance_annotation_error && (
        <Notice tone="error">{run.conformance_annotation_error}</Notice>
      )}
      <HintText>
        Clouds are placed only for apparent deviations with exact target-PDF evidence. Unanchored
        reviewer-action items stay in the appended comparison log.
      </HintText>
    </section>
  )
}

function AnnotatedTargetPdfActions({ run, historyState }: AnnotatedTargetProps) {
  const { run_id, conformance_annotation_status: status } = run
  const busy = historyState.action.isBusy(`annotate ${run_id}`)
  const renderAnnotateButton = (label: string, disabled = false) => (
    <Button
      busy={busy}
      disabled={disabled}
      onClick={() => historyState.requestAnnotatedTarget(run)}
    >
      {busy ? 'Queuing…' : label}
    </Button>
  )
  if (status === 'completed' && run.conformance_output_file_id)
    return (
      <>
        <ServiceDownload href={path`/api/routines/runs/${run_id}/annotated-target.pdf`}>
          Download annotated target
        </ServiceDownload>
        {renderAnnotateButton('Regenerate')}
      </>
    )
  if (status === 'queued' || status === 'processing')
    return <Button disabled>{status === 'queued' ? 'Queued…' : 'Generating…'}</Button>
  if (status === 'failed')
    return renderAnnotateButton('Retry annotation', run.conformance_findings_status === 'failed')
  return <HintText as="span">Automatic generation pending</HintText>
}
