import { useState } from 'react'
import type { BusinessActions } from './useBusinessActions.ts'
import { useOnOpenRequestChange } from './useOnOpenRequestChange.ts'

export type ExpandedSections = ReturnType<typeof useExpandedSections>

/**
 * Stores which parts of a business's details are expanded on wide screens.
 *
 * @param openRequestId Changes each time the user opens this business from a notice about its
 *   people. 0 if that hasn't happened yet, or if the user has then opened something else from a
 *   notice.
 * @param hasContactLookup Whether contact details of its people are being looked up, or the result
 *   is still displayed.
 */
export function useExpandedSections(openRequestId: number, hasContactLookup: boolean) {
  const arePeopleInitiallyOpen = openRequestId > 0 || hasContactLookup
  // The people are opened by one of the research options, so these are expanded, too.
  const [areResearchOptionsOpen, setOptionsOpen] = useState(arePeopleInitiallyOpen)
  const [arePeopleOpen, setPeopleOpen] = useState(arePeopleInitiallyOpen)
  /** Whether the user has opened the business with a click, and not from a notice. */
  const [wasOpenedByClick, setOpenedByClick] = useState(false)
  useOnOpenRequestChange(openRequestId, () => {
    setOpenedByClick(false)
    // 0 means that the notice has opened something else.
    if (openRequestId === 0) return
    setOptionsOpen(true)
    setPeopleOpen(true)
  })
  return {
    isOptionsOpen: areResearchOptionsOpen,
    isPeopleOpen: arePeopleOpen,
    /**
     * Whether the overview scrolls into view when it expands. It is below the people, so it doesn't
     * if a notice about the people has opened the business.
     */
    scrollsToOverview: wasOpenedByClick,
    scrollToOverviewOnOpen: () => setOpenedByClick(true),
    toggleResearchOptions() {
      setOptionsOpen(!areResearchOptionsOpen)
      if (areResearchOptionsOpen) setPeopleOpen(false)
    },
    /** Collapses only the options, when the save options open instead. The people stay expanded. */
    closeResearchOptions: () => setOptionsOpen(false),
    togglePeople: () => setPeopleOpen(!arePeopleOpen),
  }
}

/**
 * Returns whether anything except the overview is displayed below the business. On wide screens, it
 * stays visible when the user collapses the business.
 */
export const hasVisibleSections = (
  { runner, saveOptions }: BusinessActions,
  { isOptionsOpen, isPeopleOpen }: ExpandedSections,
): boolean =>
  isOptionsOpen ||
  isPeopleOpen ||
  saveOptions.review !== null ||
  Boolean(runner.messages['save-options-load'] || runner.messages['research'])
