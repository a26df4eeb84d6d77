import { useState } from 'react'

/**
 * Stores which lead is open: its id, "new" for a lead that is being created, or null while the list
 * is displayed. If another part of the app opens a lead, it passes a new `launch`.
 */
export function useOpenLead(launch: { id: number } | null) {
  // Each time a lead is opened, a new object is stored. This distinguishes a lead that was closed and
  // reopened from one that has stayed open.
  const [opening, setOpening] = useState<{ id: number | 'new' } | null>(launch)
  const [handledLaunch, setHandledLaunch] = useState(launch)
  if (launch !== handledLaunch) {
    setHandledLaunch(launch)
    // Open the lead without asking about unsaved input, because the app has already asked.
    if (launch && launch.id !== opening?.id) setOpening(launch)
  }
  return {
    openLeadId: opening?.id ?? null,
    openLead: (id: number | 'new') => setOpening({ id }),
    closeLead: () => setOpening(null),
    /**
     * For actions that end later: closes the lead that was open when the action started. Does
     * nothing if the user has opened another lead since, or has reopened the same one.
     */
    closeLeadUnlessReplaced: () => setOpening((current) => (current === opening ? null : current)),
  }
}
