import { useState } from 'react'
import { useSearchTabState } from '../useMarket.ts'

/**
 * If the user has opened this business by clicking a notice about its people, returns when that was,
 * in milliseconds. Otherwise, or if its list was opened in another way since, returns null.
 */
export const useNoticeClickTime = (businessId: number | undefined): number | null =>
  useSearchTabState(({ openTarget }) =>
    openTarget?.resultId && businessId === openTarget.resultId ? openTarget.openedAt : null,
  )

/**
 * Calls `resetSections` when `noticeClickTime` changes: when the user clicks a notice about this
 * business, and when they then open the list in another way. This happens during the render, so that
 * the previously expanded sections don't appear first.
 */
export function useResetSectionsOnReopen(
  noticeClickTime: number | null,
  resetSections: () => void,
) {
  const [handledOpening, setHandledOpening] = useState(noticeClickTime)
  if (noticeClickTime === handledOpening) return
  setHandledOpening(noticeClickTime)
  resetSections()
}
