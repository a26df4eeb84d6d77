import { Notice, ProgressBar, Spinner, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import type { Progress } from '../records.ts'
import { useMarket, useMarketState, useSearchTabState } from '../useMarket.ts'

/** Shows the progress of the research on the businesses of a saved list, or that it has finished. */
export function ListResearchStatus({ listId }: { listId: number }) {
  const progress = useSearchTabState((searchTab) => searchTab.progress)
  const isFinished = progress?.status === 'complete'
  useAnnounceStateChange(progress?.status, isFinished && 'Research finished.')
  if (isFinished) return <ResearchFinishedNotice listId={listId} progress={progress} />
  return progress?.status !== 'failed' && <ResearchProgress progress={progress} />
}

/** `progress` is null until it has loaded. */
function ResearchProgress({ progress }: { progress: Progress | null }) {
  const { enriched = 0, total = 0, enrichment_note: note } = progress ?? {}
  return (
    <div className="qv-market-progress" role="status">
      <Spinner />
      <div>
        {/* Don't announce each change of the numbers. Without `aria-live`, screen readers would
            even announce the whole status each time. */}
        <b aria-live="off">
          {progress ? `Enriching ${enriched} of ${total}` : 'Starting research…'}
        </b>{' '}
        <small>Safe to close this panel</small>
        <ProgressBar label="Research" value={total > 0 ? (100 * enriched) / total : 0} />
        {note && <p>{note}</p>}
      </div>
    </div>
  )
}

function ResearchFinishedNotice({ listId, progress }: { listId: number; progress: Progress }) {
  const market = useMarket()
  const { enriched, total } = progress
  const key = `enriched:${listId}:${enriched}:${total}`
  const isDismissed = useMarketState(({ dismissed }) => dismissed.includes(key))
  if (isDismissed) return null
  return (
    <Notice
      tone="success"
      // Don't announce this notice, because every finished list shows it. `useAnnounceStateChange`
      // announces the end of the research.
      aria-live="off"
      className="qv-market-finished"
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismissNotices([key])}
    >
      Research finished — {enriched} of {total} businesses enriched.{' '}
      <span className="qv-market-more">Available details remain saved.</span>
    </Notice>
  )
}
