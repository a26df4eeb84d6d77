import { useEffect, useEffectEvent } from 'react'
import { useViewNavigation } from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import type { ExpenseReceipt } from './receipts.ts'
import type { Uploads } from './uploads.ts'

/**
 * Holds which receipt is open for review. Users can open any receipt from the list. Uploaded receipts
 * open automatically, one after the other, until each of them was reviewed or postponed.
 */
export function useReceiptReview(uploads: Uploads, reloadList: () => unknown) {
  const {
    view: selectedReceipt,
    show: open,
    leave,
  } = useViewNavigation<ExpenseReceipt | null>(null, 'Discard unsaved changes?')
  const uploadedReceipts = useStore(uploads.store, (state) => state.received)
  const reviewedReceipt = selectedReceipt ?? uploadedReceipts[0]

  const newestUploadedId = uploadedReceipts.at(-1)?.id
  const handleUploaded = useEffectEvent(() => void reloadList())
  useEffect(() => {
    if (newestUploadedId !== undefined) handleUploaded()
  }, [newestUploadedId])

  /** Stops the receipt from opening automatically. */
  const markAsReviewed = ({ id }: ExpenseReceipt) => uploads.dismissReceivedReceipt(id)

  return {
    reviewedReceipt,
    open,
    markAsReviewed,
    /** Returns to the list, or to the next uploaded receipt. */
    close() {
      if (reviewedReceipt) markAsReviewed(reviewedReceipt)
      leave(null)
    },
  }
}
