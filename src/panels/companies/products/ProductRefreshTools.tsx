/*
 * Runs four actions on a company's products: refreshing them, finding duplicates, removing
 * selected copies and undoing that removal. All of them go through one runner, so they share one
 * running state and one error. A search fills `review`, a removal turns it into a `cleanupId`, and
 * an undo uses that id up. Removal and undo are each followed by a refresh, which passes the
 * latest products to the parent.
 */
import { Copy, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { useRunWithAlertAfterLeaving, useSelection } from '../../../kit/data/index.ts'
import { Button, confirmAction, Notice, ActionError } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { CompanyProduct } from '../company.ts'
import { SlowWorkNotice } from '../editor/SlowWorkNotice.tsx'
import type { EditableRows } from '../rows/createEditableRows.ts'
import { useRowListState } from '../rows/useEditableRows.ts'
import { DuplicateProductsReview } from './DuplicateProductsReview.tsx'
import { hasUnsavedProducts, type ProductList } from './products.ts'
import {
  findIdenticalCopyIds,
  loadDuplicateProducts,
  removeDuplicateProducts,
  restoreDuplicateProducts,
  type CleanupId,
  type DuplicateReview,
} from './duplicates.ts'
import { useProductActionRunner, type ProductAction } from './useProductActionRunner.ts'
import { useProductRefresh } from './useProductRefresh.ts'

interface ProductRefreshToolsProps {
  companyId: number
  rows: EditableRows<CompanyProduct>
  isCsvDialogOpen: boolean
  /** Called with the latest products after each refresh. */
  onSnapshot: (list: ProductList) => void
}

/**
 * The record type requires a label for each action, so a new action can't be added without one.
 */
const PROGRESS_LABELS: Readonly<Record<ProductAction, string>> = {
  refresh: 'Refreshing products…',
  'find duplicates': 'Checking duplicates…',
  'remove duplicates': 'Removing selected duplicates…',
  'undo removal': 'Restoring products…',
}

/** Buttons that reload the company's products, and find and remove duplicates. */
export function ProductRefreshTools(props: ProductRefreshToolsProps) {
  const { companyId, rows, isCsvDialogOpen, onSnapshot } = props
  const { runningAction, error, run } = useProductActionRunner()
  /** Message about the result of the last action. */
  const [notice, setNotice] = useState<string | null>(null)
  const refreshNow = useProductRefresh({
    companyId,
    rows,
    runAction: run,
    onLoaded: onSnapshot,
    // A refresh with unsaved edits ends in this notice. That's why the refresh button, unlike the
    // others, isn't disabled by them.
    onUnsavedChanges: () => setNotice('Save your edits before refreshing.'),
  })
  const [review, setReview] = useState<DuplicateReview | null>(null)
  // Holds the last removal only: another removal replaces it, and with it what "Undo cleanup"
  // restores.
  const [cleanupId, setCleanupId] = useState<CleanupId | null>(null)
  const selection = useSelection<number>()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const hasUnsavedChanges = useRowListState(rows, hasUnsavedProducts)
  // Removing or restoring products could conflict with edits or an import in progress, so these
  // actions wait until both are finished.
  const isCleanupBlocked = isCsvDialogOpen || hasUnsavedChanges
  const isBusy = runningAction !== null
  // Leaves out the button's own action, which is shown as busy instead of disabled.
  const isOtherActionRunning = (name: ProductAction) => isBusy && runningAction !== name

  const showDuplicateProducts = () =>
    run('find duplicates', async () => {
      // If loading fails, neither this line nor the next one runs, and an earlier review keeps its
      // selection. After a success the old ids are cleared, because they were ticked in the
      // previous result.
      setReview(await loadDuplicateProducts(companyId))
      selection.clear()
    })

  // Sends the revision of the review on screen, so the request names the state on which the user's
  // choice was based.
  async function removeSelectedDuplicateProducts({ revision }: DuplicateReview) {
    // Read once, so the question counts exactly the ids that are sent later.
    const { ids } = selection
    const question = `Remove ${formatCountWithNoun(ids.length, 'selected duplicate product')}? Unselected products will stay. You can undo this cleanup.`
    if (isCleanupBlocked || !confirmAction(question)) return
    // The state changes only after the server has answered. If the request fails, the review and
    // the ticks remain, and the user can try again.
    const isDone = await run('remove duplicates', async () => {
      const { cleanup_id, response } = await runWithAlert('Duplicates', () =>
        removeDuplicateProducts(companyId, revision, ids),
      )
      setCleanupId(cleanup_id)
      setNotice(response)
      setReview(null)
      selection.clear()
    })
    // Starts after `run` has finished, because the refresh uses the same runner and would
    // otherwise begin inside an action that is still running.
    if (isDone) await refreshNow()
  }

  async function undoDuplicateRemoval(id: CleanupId) {
    const isDone = await run('undo removal', async () => {
      const { response } = await runWithAlert('Undo cleanup', () =>
        restoreDuplicateProducts(companyId, id),
      )
      setNotice(response)
      // Hides the undo button, since this cleanup has been restored. After a failure the id is
      // kept for another attempt.
      setCleanupId(null)
    })
    if (isDone) await refreshNow()
  }

  function selectIdenticalCopies({ groups }: DuplicateReview) {
    const copies = findIdenticalCopyIds(groups)
    // Cleared first, so that ticks set by hand don't mix with the copies that were found.
    selection.clear()
    selection.toggleAll(copies)
    setNotice(
      copies.length > 0
        ? `${formatCountWithNoun(copies.length, 'matching copy', 'matching copies')} selected. Review them before removal.`
        : 'No identical copies found. Compare the differences and select copies yourself.',
    )
  }

  // Closing the review only hides it; the selection is cleared by the next successful search.
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        icon="refresh"
        busy={runningAction === 'refresh'}
        disabled={isOtherActionRunning('refresh')}
        onClick={() => void refreshNow()}
      >
        Refresh products
      </Button>
      <Button
        tone="quiet"
        size="small"
        icon={<Copy aria-hidden="true" />}
        busy={runningAction === 'find duplicates'}
        disabled={isCleanupBlocked || isOtherActionRunning('find duplicates')}
        onClick={() => void showDuplicateProducts()}
      >
        Review duplicates
      </Button>
      {cleanupId && (
        <Button
          tone="quiet"
          size="small"
          icon={<Undo2 aria-hidden="true" />}
          busy={runningAction === 'undo removal'}
          disabled={isCleanupBlocked || isOtherActionRunning('undo removal')}
          onClick={() => void undoDuplicateRemoval(cleanupId)}
        >
          Undo cleanup
        </Button>
      )}
      {runningAction && <SlowWorkNotice label={PROGRESS_LABELS[runningAction]} />}
      <ActionError>{error}</ActionError>
      {notice && (
        <Notice dismissLabel="Dismiss status" onDismiss={() => setNotice(null)}>
          {notice}
        </Notice>
      )}
      {review && (
        <DuplicateProductsReview
          review={review}
          selection={selection}
          isBusy={isBusy}
          isRemoving={runningAction === 'remove duplicates'}
          canRemove={!isCleanupBlocked}
          onSelectIdenticalCopies={() => selectIdenticalCopies(review)}
          onRemove={() => void removeSelectedDuplicateProducts(review)}
          onClose={() => setReview(null)}
        />
      )}
    </>
  )
}
