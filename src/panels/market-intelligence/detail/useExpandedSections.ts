import { useState } from 'react'
import type { BusinessActions } from './useBusinessActions.ts'

export type ExpandedSections = ReturnType<typeof useExpandedSections>

/**
 * Stores which parts of a business's details are expanded on wide screens.
 *
 * @param openRequestId Changes each time the user opens this business from a notice about its
 *   people. 0 if that hasn't happened yet.
 * @param hasContactLookup Whether contact details of its people are being looked up, or the result
 *   is still displayed.
 */
export function useExpandedSections(openRequestId: number, hasContactLookup: boolean) {
  const arePeopleInitiallyOpen = openRequestId > 0 || hasContactLookup
  // The people are opened by one of the research options, so these are expanded, too.
  const [isOptionsOpen, setOptionsOpen] = useState(arePeopleInitiallyOpen)
  const [isPeopleOpen, setPeopleOpen] = useState(arePeopleInitiallyOpen)
  const [scrollsToOverview, setScrollsToOverview] = useState(false)
  const [handledRequestId, setHandledRequestId] = useState(openRequestId)
  if (openRequestId !== handledRequestId) {
    setHandledRequestId(openRequestId)
    setScrollsToOverview(false)
    if (openRequestId > 0) {
      setOptionsOpen(true)
      setPeopleOpen(true)
    }
  }
  return {
    isOptionsOpen,
    isPeopleOpen,
    /**
     * Whether the overview scrolls into view when it expands. It is below the people, so this is
     * only the case if the user has clicked the business, not if a notice about the people has
     * opened it.
     */
    scrollsToOverview,
    scrollToOverviewOnOpen: () => setScrollsToOverview(true),
    toggleOptions() {
      setOptionsOpen(!isOptionsOpen)
      if (isOptionsOpen) setPeopleOpen(false)
    },
    /** Collapses only the options, when the save options open instead. The people stay expanded. */
    closeOptions: () => setOptionsOpen(false),
    togglePeople: () => setPeopleOpen(!isPeopleOpen),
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
  Boolean(runner.messages['general'] || runner.messages['research'])
