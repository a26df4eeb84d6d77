import { useEffect, useRef, useState } from 'react'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import { deleteReviewedFile, loadDeletionReview, type DeletionResult } from './deletionReview.ts'

/**
 * Loads what depends on the selected files and, once the user confirms, deletes the files one after
 * the other.
 */
export function useFileDeletionReview(
  ids: readonly number[],
  onDeleted: (ids: readonly number[]) => void,
) {
  const reviewLoad = useLoad(['deletion review', ids], (signal) => loadDeletionReview(ids, signal))
  const { run, busy: isDeleting } = useActionRunner()
  const [hasConsent, setConsent] = useState(false)
  const [progress, setProgress] = useState<string | null>(null)
  const [results, setResults] = useState<readonly DeletionResult[] | null>(null)

  const isStopped = useRef(false)
  const isUnmounted = useRef(false)
  useEffect(() => {
    isUnmounted.current = false
    return () => {
      isUnmounted.current = true
    }
  }, [])

  const isChecked = reviewLoad.data !== undefined && !reviewLoad.refreshing && !reviewLoad.error
  const review = isChecked ? reviewLoad.data : null
  const needsConsent = review?.deletable.some(({ warnings }) => warnings.length > 0) ?? false
  const canDelete = Boolean(review?.deletable.length) && (hasConsent || !needsConsent)

  const deleteReviewedFiles = () =>
    run('delete', async () => {
      if (!review || !canDelete) return
      const { deletable } = review
      const finishedResults: DeletionResult[] = []
      for (const entry of deletable) {
        if (isStopped.current || isUnmounted.current) break
        setProgress(`Deleting ${finishedResults.length + 1} of ${deletable.length}…`)
        finishedResults.push({ entry, failure: await deleteReviewedFile(entry) })
      }
      setProgress(null)
      setResults(finishedResults)
      // Report the deleted files even if the dialog was closed in the meantime, so that the list is
      // updated.
      onDeleted(finishedResults.filter(({ failure }) => !failure).map(({ entry }) => entry.id))
    })

  return {
    review,
    error: reviewLoad.refreshing ? null : reviewLoad.error,
    retry() {
      setConsent(false)
      void reviewLoad.reload()
    },
    needsConsent,
    hasConsent,
    setConsent,
    canDelete,
    isDeleting,
    deleteAll: deleteReviewedFiles,
    /** Stops deleting after the current file, because the request for it has already been sent. */
    stop() {
      isStopped.current = true
      setProgress('Stopping after the current file…')
    },
    progress,
    results,
  }
}
