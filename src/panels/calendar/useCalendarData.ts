import { useState } from 'react'
import { usePollingWhileUpdating } from '../../kit/data/index.ts'
import { deviceTimeZone } from '../../lib/time.ts'
import { loadCalendarEvents } from './calendar.ts'
import type { CalendarCoverage, CalendarWorkspace } from './calendarRecords.ts'
import { useCalendarPeriod } from './useCalendarPeriod.ts'
import { useLoadWithForcedRefresh } from './useLoadWithForcedRefresh.ts'

/**
 * Maximum number of automatic reloads while the service updates the connected calendars. After
 * about a minute, the user is asked to refresh manually.
 */
const MAX_RELOADS = 12

interface CalendarDataOptions {
  /** Whether the calendar is visible. */
  isOpen: boolean
  projectId: number | null
  /** Whether a refresh that the user has started is running. */
  isRefreshing: boolean
}

/** Holds which days the calendar displays, and loads their events. */
export function useCalendarData({ isOpen, projectId, isRefreshing }: CalendarDataOptions) {
  // The displayed days depend on the user's time zone, which is part of the first response. Until
  // then, use the device's time zone. The workspace is stored separately from the events, so that it
  // stays available if the events of other days can't be loaded.
  const [workspace, setWorkspace] = useState<CalendarWorkspace>()
  const zone = workspace?.timezone ?? deviceTimeZone()
  const period = useCalendarPeriod(zone)
  const { days, firstDay, dayAfterLast } = period

  const load = useLoadWithForcedRefresh(
    ['calendar', firstDay, dayAfterLast, projectId],
    (isFresh, signal) =>
      loadCalendarEvents({ from: firstDay, to: dayAfterLast, projectId }, isFresh, signal),
    { enabled: isOpen, keepPreviousData: true, reloadOn: ['calendar'] },
  )
  // Set this during the render, so that new events never appear in the previous time zone.
  if (load.data && load.data.workspace !== workspace) setWorkspace(load.data.workspace)

  const coverage = load.data?.coverage ?? NO_COVERAGE
  const isUpdating = coverage.some(({ refresh_pending }) => refresh_pending)
  const polling = usePollingWhileUpdating(load.reload, {
    subject: days,
    isUpdating,
    // Don't poll during a refresh that the user has started, because polling would cancel it.
    isPaused: !isOpen || load.isPreviousData || isRefreshing,
    everyMs: 5000,
    maxRequests: MAX_RELOADS,
  })

  return {
    workspace,
    zone,
    period,
    load,
    coverage,
    isPollingForUpdate: isUpdating && !polling.hasGivenUp,
    reload() {
      polling.resetCount()
      return load.reload()
    },
    /** Makes the service fetch the events of all connected calendars again. */
    reloadFromConnectedCalendars() {
      polling.resetCount()
      return load.reloadFresh()
    },
  }
}

// A constant, so that memoized values don't change while nothing has loaded.
const NO_COVERAGE: CalendarCoverage[] = []
