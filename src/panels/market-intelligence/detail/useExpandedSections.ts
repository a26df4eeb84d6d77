import { useState } from 'react'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { useNoticeClickTime, useResetSectionsOnReopen } from './openedFromNotice.ts'
import type { BusinessActions } from './useBusinessActions.ts'

export type ExpandedSections = ReturnType<typeof useExpandedSections>

/**
 * Stores whether a business in a list is expanded, and which sections are open below it on wide
 * screens. An expanded business shows its overview there, and the other sections, such as its people,
 * open and close separately. On phones, all sections are inside the expanded business, and
 * `useExpandedPhoneSection` stores which one is open.
 */
export function useExpandedSections(
  businessKey: string,
  { business, runner, savePreview }: BusinessActions,
) {
  const market = useMarket()
  const isBusinessExpanded = useSearchTabState(({ expandedKey }) => expandedKey === businessKey)
  const noticeClickTime = useNoticeClickTime(business.id)
  const arePeopleInitiallyOpen = noticeClickTime !== null || runner.hasContactLookupStatus
  // The people are opened by one of the research options, so these are expanded, too.
  const [areResearchOptionsOpen, setResearchOptionsOpen] = useState(arePeopleInitiallyOpen)
  const [arePeopleOpen, setPeopleOpen] = useState(arePeopleInitiallyOpen)
  /**
   * Whether the overview scrolls into view when it expands. It is below the people, so it only does
   * if the user has clicked the business, and not if a notice about the people has opened it.
   */
  const [scrollsToOverview, setScrollsToOverview] = useState(false)
  // The user has opened the list again, from a notice about this business or in another way.
  useResetSectionsOnReopen(noticeClickTime, () => {
    setScrollsToOverview(false)
    const isOpenedFromNotice = noticeClickTime !== null
    if (!isOpenedFromNotice) return
    setResearchOptionsOpen(true)
    setPeopleOpen(true)
  })
  /** These are displayed above the sections, and stay when the sections are closed. */
  const hasMessage = Boolean(
    runner.messages['save-preview-load-error'] || runner.messages['research'],
  )
  return {
    isBusinessExpanded,
    areResearchOptionsOpen,
    arePeopleOpen,
    /** Whether anything but the overview is displayed below the business on wide screens. */
    hasOtherDetails: areResearchOptionsOpen || arePeopleOpen || savePreview !== null || hasMessage,
    scrollsToOverview,
    toggleBusiness() {
      setScrollsToOverview(true)
      market.toggleExpanded(businessKey)
    },
    toggleResearchOptions() {
      setResearchOptionsOpen(!areResearchOptionsOpen)
      if (areResearchOptionsOpen) setPeopleOpen(false)
    },
    /** Called when the save preview opens instead. The people stay expanded. */
    closeResearchOptions: () => setResearchOptionsOpen(false),
    togglePeople: () => setPeopleOpen(!arePeopleOpen),
  }
}
