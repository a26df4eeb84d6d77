import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { loadAutomationStatus, type ImportedEventFilter } from './automation.ts'

/** Loads the workflows of a website, and one page of the events that they have imported. */
export function useAutomationStatus(siteId: number | string, isOpen: boolean) {
  const [eventList, setEventList] = useState({
    filter: 'attention' as ImportedEventFilter,
    page: 1,
    /** The list of events expands each time this increases. */
    openSignal: 0,
  })
  const { filter, page } = eventList
  const load = useLoad(
    ['calendar automation', siteId, filter, page],
    (signal) => loadAutomationStatus(siteId, page, filter, signal),
    { enabled: isOpen, keepPreviousData: true, reloadOn: ['websites'] },
  )
  // If another page of events fails to load, there is no `load.data`. Then keep displaying the last
  // status. Otherwise, the settings form would unmount.
  const [lastStatus, setLastStatus] = useState(load.data)
  if (load.data && load.data !== lastStatus) setLastStatus(load.data)
  return {
    load,
    displayedStatus: load.data ?? lastStatus,
    eventList,
    goToEventPage: (newPage: number) => setEventList((current) => ({ ...current, page: newPage })),
    // Resets `openSignal`. Otherwise, if the filter hides the list, it would be expanded when it
    // reappears.
    filterEvents: (newFilter: ImportedEventFilter) =>
      setEventList({ filter: newFilter, page: 1, openSignal: 0 }),
    filterAndExpandEvents: (newFilter: ImportedEventFilter) =>
      setEventList({ filter: newFilter, page: 1, openSignal: eventList.openSignal + 1 }),
  }
}
