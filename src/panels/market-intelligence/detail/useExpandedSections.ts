import { useState } from 'react'

export type ExpandedSections = ReturnType<typeof useExpandedSections>

/**
 * Stores which parts of a business's details are expanded. The list of its people is expanded
 * initially if the user has opened a notice about them, or if their contact details are being
 * looked up.
 */
export function useExpandedSections(openRequestId: number, isInitiallyExpanded: boolean) {
  const [isOptionsOpen, setOptionsOpen] = useState(openRequestId > 0 || isInitiallyExpanded)
  const [isPeopleOpen, setPeopleOpen] = useState(openRequestId > 0 || isInitiallyExpanded)
  const [isOverviewRequested, setOverviewRequested] = useState(false)
  const [handledRequest, setHandledRequest] = useState(openRequestId)
  if (openRequestId !== handledRequest) {
    setHandledRequest(openRequestId)
    setOverviewRequested(false)
    if (openRequestId) {
      setOptionsOpen(true)
      setPeopleOpen(true)
    }
  }
  return {
    isOptionsOpen,
    isPeopleOpen,
    isOverviewRequested,
    requestOverview: () => setOverviewRequested(true),
    toggleOptions: () => {
      setOptionsOpen(!isOptionsOpen)
      if (isOptionsOpen) setPeopleOpen(false)
    },
    closeOptions: () => setOptionsOpen(false),
    togglePeople: () => setPeopleOpen(!isPeopleOpen),
  }
}
