import { useEffect, useRef, useState } from 'react'
import { useAction, useLoad } from '../../kit/data/index.ts'
import { deleteFile, reviewDeletion, type DeletionResult } from './deletionReview.ts'

/** Checks what depends on files, then deletes them one after the other. */
export function useDeletionReview(
  ids: readonly number[],
  onDeleted: (ids: readonly number[]) => void,
) {
  const check = useLoad(['deletion review', ids], (signal) => reviewDeletion(ids, signal))
  const { run, busy: isDeleting } = useAction()
  const [hasConsent, setConsent] = useState(false)
  const [progress, setProgress] = useState<string | null>(null)
  const [results, setResults] = useState<readonly DeletionResult[] | null>(null)

  const isStopped = useRef(false)
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])

  const isChecked = check.data !== undefined && !check.refreshing && !check.error
  const review = isChecked ? check.data : null
  const needsConsent = review?.deletable.some(({ warnings }) => warnings.length > 0) ?? false
  const mayDelete = Boolean(review?.deletable.length) && (hasConsent || !needsConsent)

  const deleteAll = () =>
    run('delete', async () => {
      if (!review || !mayDelete) return
      const { deletable } = review
      const ended: DeletionResult[] = []
      for (const entry of deletable) {
        if (isStopped.current || isGone.current) break
        setProgress(`Deleting ${ended.length + 1} of ${deletable.length}…`)
        ended.push(await deleteFile(entry))
      }
      setProgress(null)
      setResults(ended)
      // Update the list even if the dialog was closed in the meantime.
      onDeleted(ended.filter(({ failure }) => !failure).map(({ entry }) => entry.id))
    })

  return {
    review,
    error: check.refreshing ? null : check.error,
    retry() {
      setConsent(false)
      void check.reload()
    },
    needsConsent,
    hasConsent,
    setConsent,
    mayDelete,
    isDeleting,
    deleteAll,
    /** The current file is still deleted, because its request has already been sent. */
    stop() {
      isStopped.current = true
      setProgress('Stopping after the current file…')
    },
    progress,
    results,
  }
}
