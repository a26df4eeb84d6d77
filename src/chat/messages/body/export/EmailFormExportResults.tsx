/*
 * Follows one run by its ID and renders the state that `useEmailExportRun` reports, from the first
 * check to the finished files. Graded results are handed to `EmailExportSections`, while plain
 * results are spread over this component: error, format reason, downloads, table and failures. The
 * buttons don't change the run themselves; they call `perform` or `refresh` from the hook, whose
 * `busy` value then disables them.
 */
import { useState, type ReactNode } from 'react'
import { Button, ServiceDownload, Spinner } from '../../../../kit/ui/index.ts'
import { toTextOrEmpty } from '../../../../lib/read.ts'
import { ExportedDataTable } from './ExportedDataTable.tsx'
import { EmailExportSections } from './EmailExportSections.tsx'
import { CHECKING, isExportRunning, type ExportRun } from './exportRun.ts'
import { MailboxSearchDetails } from './MailboxSearchDetails.tsx'
import { useEmailExportRun, type ExportAction } from './useEmailExportRun.ts'
import './export.css'

/** Shows the progress and results of a task that collects data from the user's emails. */
export function EmailFormExportResults({ uuid }: { uuid: string }) {
  const { run, error, busy, perform, refresh } = useEmailExportRun(uuid)
  // A replaced run hands over to its successor by rendering this component again with the new ID.
  // The key makes React mount a new instance when that ID changes, so no state is carried over.
  // Comparing with `uuid` prevents endless nesting if a run names itself. The hook has to stay
  // above this return, because React needs the same hooks in each render.
  if (run?.freshRunId && run.freshRunId !== uuid)
    return <EmailFormExportResults key={run.freshRunId} uuid={run.freshRunId} />

  const title = run?.title ?? CHECKING
  // Until the first run has been read, `run` is null, which counts as active so that the spinner
  // and progress bar are displayed with the title `CHECKING`.
  const isActive = run === null || isExportRunning(run)
  // Null for graded results too, so the parts below that belong to plain results disappear without
  // checks of their own.
  const plainResults = run && !run.results.isGraded ? run.results : null
  // An error from the hook takes precedence over one stored in the run. This needs `||`, as `??`
  // would stop at the empty text that stands for "no error".
  const errorMessage = error || plainResults?.error
  return (
    <section className="qv-export qv-shape-container" aria-label="Collected results">
      <p className="qv-export-title" role="status">
        {isActive && <Spinner />}
        <b>{title}</b>
      </p>
      {run?.summary && <p>{run.summary}</p>}
      {isActive && <progress aria-label={title} />}
      {run && <EmailExportRunDetails run={run} />}
      {errorMessage && (
        <p className="qv-export-error" role="alert">
          {errorMessage}
        </p>
      )}
      {run?.resumeScope && <p>{run.resumeScope}</p>}
      {plainResults?.files?.formatReason && <p>{plainResults.files.formatReason}</p>}
      <ExportRunActions
        run={run}
        hasFailed={error !== ''}
        busy={busy}
        perform={perform}
        refresh={refresh}
      >
        {plainResults?.files?.downloads.map(({ href, label }) => (
          <ServiceDownload key={href} href={href} size="small">
            {label}
          </ServiceDownload>
        ))}
      </ExportRunActions>
      {plainResults?.files?.table && <ExportedDataTable {...plainResults.files.table} />}
      {plainResults && plainResults.failures.length > 0 && (
        <details>
          <summary>Items needing review ({plainResults.failures.length})</summary>
          <ul className="qv-export-lines">
            {plainResults.failures.map(({ source, reason }, index) => (
              <li key={index}>
                Source {toTextOrEmpty(source)}: {toTextOrEmpty(reason)}
              </li>
            ))}
          </ul>
        </details>
      )}
    </section>
  )
}

function EmailExportRunDetails({ run }: { run: ExportRun }) {
  const { results } = run
  // Checking `isGraded` also narrows the type to `GradedResults`, which `sections` requires. Below
  // it, `countSummary` is available because only plain results are left.
  if (results.isGraded) return <EmailExportSections run={run} sections={results} />
  return (
    <>
      {results.countSummary && <p>{results.countSummary}</p>}
      {run.searchesWholeMailboxes && <p>{run.searchSummary}</p>}
      <MailboxSearchDetails coverage={run.coverage} />
    </>
  )
}

/**
 * `busy` names the one operation in progress, or is null when there is none. The result of
 * `perform` decides whether the cancel prompt closes.
 */
interface ActionsProps {
  run: ExportRun | null
  hasFailed: boolean
  busy: ExportAction | 'refresh' | null
  perform: (action: ExportAction) => Promise<boolean>
  refresh: () => Promise<boolean>
  /** Content that is displayed before the buttons. */
  children: ReactNode
}

function ExportRunActions({ run, hasFailed, busy, perform, refresh, children }: ActionsProps) {
  const [isConfirmingCancel, setConfirmingCancel] = useState(false)
  // False while `run` is null, when the only button that can appear is "Refresh status", after an
  // error.
  const isPaused = run?.status === 'needs_attention'
  // A queued or running run can be cancelled in any case, a paused one only if it searches whole
  // mailboxes. With status "complete" or "cancelled", both conditions are false and the button is
  // gone.
  const canCancel =
    run !== null && (isExportRunning(run) || (run.searchesWholeMailboxes && isPaused))
  // The prompt stays open if the action returns false, so the user can try again at once. Closing
  // it after a success matters even if the button disappears: the state outlives the hidden
  // prompt, which would otherwise be open again as soon as the run could be cancelled.
  const performActionAndHideCancelPrompt = async (action: ExportAction) => {
    if (await perform(action)) setConfirmingCancel(false)
  }
  // Shared by the buttons here so that none can start a second operation while one is in progress.
  // `as const` keeps the type of `size` as the literal "small" instead of `string`.
  const buttonProps = { size: 'small', disabled: busy !== null } as const
  return (
    <div className="qv-export-actions">
      {children}
      {isPaused && (
        <Button {...buttonProps} onClick={() => void performActionAndHideCancelPrompt('resume')}>
          {busy === 'resume' ? 'Resuming…' : 'Resume reading'}
        </Button>
      )}
      {run?.canStartFresh && (
        <Button {...buttonProps} onClick={() => void performActionAndHideCancelPrompt('fresh')}>
          {busy === 'fresh' ? 'Starting fresh…' : 'Start fresh with current defaults'}
        </Button>
      )}
      {(hasFailed || isPaused) && (
        <Button {...buttonProps} onClick={() => void refresh()}>
          Refresh status
        </Button>
      )}
      {canCancel && !isConfirmingCancel && (
        <Button {...buttonProps} tone="quiet" onClick={() => setConfirmingCancel(true)}>
          Cancel
        </Button>
      )}
      {canCancel && isConfirmingCancel && (
        <span role="group" aria-label="Cancel this request?">
          <span>Cancel this request?</span>
          <Button
            {...buttonProps}
            tone="danger"
            onClick={() => void performActionAndHideCancelPrompt('cancel')}
          >
            {busy === 'cancel' ? 'Cancelling…' : 'Yes, cancel'}
          </Button>
          <Button {...buttonProps} tone="quiet" onClick={() => setConfirmingCancel(false)}>
            Keep working
          </Button>
        </span>
      )}
      {busy && busy !== 'refresh' && (
        <span role="status" aria-label={PENDING_LABELS[busy]}>
          <Spinner />
        </span>
      )}
    </div>
  )
}

/**
 * The `Record` type makes the compiler demand a label for each `ExportAction`. Refreshing has none
 * because its spinner is left out.
 */
const PENDING_LABELS: Record<ExportAction, string> = {
  resume: 'Resuming',
  fresh: 'Starting fresh',
  cancel: 'Cancelling',
}
