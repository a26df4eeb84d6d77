import { useState } from 'react'
import { useLoad, usePoll, type Loaded } from '../../../kit/data/index.ts'
import {
  isWorkflowRunning,
  loadAutomationStatus,
  type CalendarAutomationStatus,
  type ImportedEventFilter,
} from './automation.ts'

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
    displayedLoad: { ...load, data: load.data ?? lastStatus },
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

const RUNNING_POLL_MS = 15_000
const IDLE_POLL_MS = 60_000

/** Reloads the status regularly, and more often while a workflow is running. */
export function usePollAutomationStatus(
  load: Loaded<CalendarAutomationStatus>,
  { isOpen, isPaused }: { isOpen: boolean; isPaused: boolean },
) {
  const isAnyWorkflowRunning = load.data?.workflows.some(isWorkflowRunning) ?? false
  usePoll(
    async () => {
      if (!isPaused) await load.reload()
    },
    { everyMs: isAnyWorkflowRunning ? RUNNING_POLL_MS : IDLE_POLL_MS, enabled: isOpen },
  )
}
