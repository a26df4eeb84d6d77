import { useEffect, type RefObject } from 'react'
import { moveFocusIfInPanelOrLost } from '../focusAndScroll.ts'
import { useSearchTabState } from '../useMarket.ts'

/** The `openedAt` time of the list whose linked business was focused last. */
let lastHandledOpening = 0

/**
 * If a notice has opened the list to show one of its businesses, scrolls to this business and moves
 * the focus there. This happens only once each time the list is opened, even if the rows are
 * remounted.
 */
export function useFocusLinkedBusiness(list: RefObject<HTMLUListElement | null>) {
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  const { resultId: linkedBusinessId = null, openedAt = 0 } = openTarget ?? {}
  useEffect(() => {
    if (!linkedBusinessId || openedAt === lastHandledOpening) return
    const row = list.current?.querySelector<HTMLElement>(
      `[data-mi-result-id="${linkedBusinessId}"]`,
    )
    if (!row) return
    lastHandledOpening = openedAt
    row.scrollIntoView({ block: 'start' })
    moveFocusIfInPanelOrLost(row)
  }, [list, linkedBusinessId, openedAt])
}
