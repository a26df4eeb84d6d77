import { useState } from 'react'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { useNoticeClickTime, useResetSectionsOnReopen } from './openedFromNotice.ts'
import type { BusinessActions } from './useBusinessActions.ts'

export type ExpandedSections = ReturnType<typeof useExpandedSections>

/**
 * Stores what is visible below a business in a list: its overview if the business is expanded and,
 * on wide screens, sections such as its people, which open and close separately. On phones, the
 * sections are inside the expanded business, and `useExpandedPhoneSection` stores which one is open.
 */
export function useExpandedSections(
  businessKey: string,
  { business, isPhone, runner, savePreview }: BusinessActions,
) {
  const market = useMarketPanel()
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
  // These messages are displayed above the sections, and stay when the sections are closed.
  const hasMessage = Boolean(
    runner.messages['save-preview-load-error'] || runner.messages['research'],
  )
  const isAnySectionOpen = areResearchOptionsOpen || arePeopleOpen || savePreview !== null
  return {
    /** Whether the business itself is expanded. On wide screens, this only shows its overview. */
    isBusinessExpanded,
    areResearchOptionsOpen,
    arePeopleOpen,
    /**
     * Whether anything is displayed below the business. On wide screens, the other sections stay
     * visible when the user collapses the business.
     */
    areDetailsVisible: isBusinessExpanded || (!isPhone && (isAnySectionOpen || hasMessage)),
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
