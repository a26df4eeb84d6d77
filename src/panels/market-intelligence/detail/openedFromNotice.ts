import { useState } from 'react'
import { useSearchTabState } from '../useMarket.ts'

/**
 * Returns the time at which a notice about its people has opened this business, in milliseconds.
 * Null if that hasn't happened, or if the list was opened again since then.
 */
export const useOpenedFromNoticeAt = (businessId: number | undefined): number | null =>
  useSearchTabState(({ openTarget }) =>
    openTarget?.resultId && businessId === openTarget.resultId ? openTarget.openedAt : null,
  )

/**
 * Calls `resetSections` when `openedFromNoticeAt` changes. This happens during the render, so that
 * the previously expanded sections don't appear first.
 */
export function useResetSectionsOnNotice(
  openedFromNoticeAt: number | null,
  resetSections: () => void,
) {
  const [handledNoticeAt, setHandledNoticeAt] = useState(openedFromNoticeAt)
  if (openedFromNoticeAt === handledNoticeAt) return
  setHandledNoticeAt(openedFromNoticeAt)
  resetSections()
}
