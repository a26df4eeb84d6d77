import { useState } from 'react'
import type { UnsavedInputTracker } from '../../../kit/context/index.ts'
import { usePagedList, usePoll, useStableCallback } from '../../../kit/data/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import {
  applyCorrectionToReport,
  isEmailReviewRunning,
  loadEmailReport,
  type CorrectionAnswer,
  type ReportFilter,
  type ReportPage,
  type ReviewedEmail,
} from './report.ts'

/**
 * Loads the emails of a review, and reloads them while the review is running. Calls `onDeleted` if
 * the review no longer exists.
 */
export function useEmailReport(runUuid: string, category: ReportFilter, onDeleted: () => void) {
  /** For each displayed email, by id: tracks whether its row has unsaved input. */
  const [inputTrackers] = useState(() => new Map<number | string, UnsavedInputTracker>())
  const hasUnsavedInput = () =>
    [...inputTrackers.values()].some((inputTracker) => inputTracker.isDirty())
  const emailList = usePagedList<ReportPage>(
    ['email report', runUuid, category],
    async (_page, signal, previousPage) => {
      try {
        return await loadEmailReport(runUuid, category, previousPage?.nextOffset ?? 0, signal)
      } catch (failure) {
        // The review was deleted. Close the report, unless an email has unsaved input.
        if (isNotFoundError(failure) && !hasUnsavedInput()) onDeleted()
        throw failure
      }
    },
    {
      keepOld: true,
      reloadOn: [],
      shouldKeep: ({ id }) => inputTrackers.get(id)?.isDirty() ?? false,
    },
  )
  const run = emailList.data?.last.run
  const isRunning = run !== undefined && isEmailReviewRunning(run)
  usePoll(() => emailList.reload(), { everyMs: 3000, enabled: isRunning })

  return {
    emailList,
    /** The email review itself. Undefined until it has loaded. */
    run,
    inputTrackers,
    changeEmail: useStableCallback((id: number, change: Partial<ReviewedEmail>) =>
      emailList.change((current) => ({
        ...current,
        items: current.items.map((email) => (email.id === id ? { ...email, ...change } : email)),
      })),
    ),
    applyCorrection: useStableCallback((id: number, answer: CorrectionAnswer) =>
      emailList.change((current) => applyCorrectionToReport(current, id, answer)),
    ),
  }
}
