import { usePoll } from '../../../kit/data/index.ts'
import { Spinner } from '../../../kit/ui/index.ts'
import { isRateLimitError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { loadDeepDiveProgress, type DeepDiveStatus } from '../requests.ts'
import type { DeepDiveRun, SearchTab } from '../search/searchTab.ts'
import { getSearchTabName } from '../state.ts'
import { useMarketState, useMarket } from '../useMarket.ts'

const TITLE = 'Deep Dive Analysis Running'

interface DiveProgressProps {
  run: DeepDiveRun
  /** Called when the deep dive has finished, to reload the results. */
  onDone: () => Promise<unknown>
}

/**
 * Polls and shows the progress of a deep dive (detailed research on businesses). Only render it
 * while the deep dive's list, company and research question are selected.
 */
export function DeepDiveProgress({ run, onDone }: DiveProgressProps) {
  const market = useMarket()
  const tabName = useMarketState(getSearchTabName)
  /** Changes nothing and returns false if the user has started another deep dive since. */
  const updateTab = (changes: Partial<SearchTab>): boolean =>
    market.updateTabOfDeepDive(tabName, run, changes)

  async function loadAndShowProgress(signal: AbortSignal) {
    // The service hasn't confirmed the deep dive yet.
    if (!run.ids) return
    try {
      const progress = await loadDeepDiveProgress(run.ids, signal)
      if (signal.aborted) return
      if (progress.status === 'complete') await finishDeepDive(progress)
      else showProgress(progress)
    } catch (failure) {
      // The research continues on the server. Keep polling if only this request has failed.
      if (isRequestOutcomeUnknown(failure) || isRateLimitError(failure)) throw failure
      if (!signal.aborted) updateTab({ deepDiveRun: null, error: getErrorMessage(failure) })
    }
  }

  function showProgress({ note, complete, total }: DeepDiveStatus) {
    const text = note || `Analyzing ${complete} of ${total}...`
    if (text !== run.note) updateTab({ deepDiveRun: { ...run, note: text } })
  }

  async function finishDeepDive({ complete, failed }: DeepDiveStatus) {
    await onDone()
    const hasReports = complete > 0
    const isStillCurrent = updateTab({ deepDiveRun: null, showsDeepDives: hasReports })
    if (isStillCurrent && failed > 0)
      market.showNotice(
        hasReports
          ? 'Some reports could not be completed. The completed reports are available.'
          : 'The research did not produce a completed report.',
      )
  }

  usePoll(loadAndShowProgress, { everyMs: 4000, enabled: run.ids !== null })
  return (
    // The focus moves here when the button that started the deep dive is removed. Screen readers
    // then announce this label.
    <div className="qv-market-progress" role="status" aria-label={TITLE}>
      <Spinner />
      <div>
        <b>{TITLE}</b>
        {/* Screen readers shouldn't announce each change of this text. Without `aria-live`, they
            would even announce the whole status each time. */}
        <p aria-live="off">{run.note}</p>
        <small>
          Research runs in the background. You can close this panel; Quorvin will notify you when
          the saved results are ready.
        </small>
      </div>
    </div>
  )
}
