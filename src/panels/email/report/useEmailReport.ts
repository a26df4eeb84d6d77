import { useState } from 'react'
import type { UnsavedInputTracker } from '../../../kit/context/index.ts'
import { usePagedList, usePoll, useStableCallback } from '../../../kit/data/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import { applyCorrectionToReport, type CorrectionAnswer } from './emailChanges.ts'
import {
  isEmailReviewRunning,
  loadEmailReport,
  type ReportFilter,
  type ReportPage,
  type ReviewedEmail,
} from './report.ts'

/**
 * Loads the emails of a review, and reloads them while the review is running. Calls `onDeleted` if
 * the review no longer exists.
 */
export function useEmailReport(reviewUuid: string, category: ReportFilter, onDeleted: () => void) {
  /**
   * For each displayed email, by id: tracks whether its row has unsaved input, which must not be
   * lost when the emails reload. The rows add their trackers with `trackRowInput`.
   */
  const [rowInputTrackers] = useState(() => new Map<number | string, UnsavedInputTracker>())
  const hasUnsavedInput = (emailId: number | string) =>
    rowInputTrackers.get(emailId)?.hasUnsavedInput() ?? false
  const hasAnyUnsavedInput = () => [...rowInputTrackers.keys()].some(hasUnsavedInput)

  const emailList = usePagedList<ReportPage>(
    ['email report', reviewUuid, category],
    async (_page, signal, previousPage) => {
      try {
        return await loadEmailReport(reviewUuid, category, previousPage?.nextOffset ?? 0, signal)
      } catch (failure) {
        // The review was deleted. Close the report, unless an email has unsaved input. In this case,
        // the report stays open and shows the error.
        if (isNotFoundError(failure) && !hasAnyUnsavedInput()) onDeleted()
        throw failure
      }
    },
    {
      keepPreviousData: true,
      // Reload when the user returns to the page.
      reloadOnPageReturn: true,
      // An email that no longer matches the filter stays while its row has unsaved input.
      shouldKeep: ({ id }) => hasUnsavedInput(id),
    },
  )
  // Each page of emails also contains the review. The last page has its latest state.
  const review = emailList.data?.lastResponse.review
  const isRunning = review !== undefined && isEmailReviewRunning(review)
  usePoll(() => emailList.reload(), { everyMs: 3000, enabled: isRunning })

  return {
    emailList,
    /** The email review itself. Undefined until it has loaded. */
    review,
    /** Each row calls this while it is mounted. Returns a function that stops the tracking. */
    trackRowInput: useStableCallback((emailId: number, tracker: UnsavedInputTracker) => {
      rowInputTrackers.set(emailId, tracker)
      return () => void rowInputTrackers.delete(emailId)
    }),
    changeEmail: useStableCallback((id: number, change: Partial<ReviewedEmail>) =>
      emailList.setData((current) => ({
        ...current,
        items: current.items.map((email) => (email.id === id ? { ...email, ...change } : email)),
      })),
    ),
    applyCorrection: useStableCallback((id: number, answer: CorrectionAnswer) =>
      emailList.setData((current) => applyCorrectionToReport(current, id, answer)),
    ),
  }
}
