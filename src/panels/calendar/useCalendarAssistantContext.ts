import { useMemo } from 'react'
import {
  usePanelAdapter,
  type IntegrationObservation,
  type PanelFacts,
} from '../../kit/context/index.ts'
import type { CalendarData } from './calendarRecords.ts'
import type { CalendarEvent, EventFilter } from './events.ts'
import type { Screen } from './useCalendarScreens.ts'
import type { CalendarPeriod } from './useCalendarPeriod.ts'

interface CalendarContext {
  /** Whether the calendar is visible. */
  isOpen: boolean
  isLoading: boolean
  projectId: number | null
  screen: Screen
  period: CalendarPeriod
  zone: string
  search: string
  filter: EventFilter
  data: CalendarData | undefined
  /** The events that match the search and the filter. */
  events: readonly CalendarEvent[]
  /** The event that is displayed or edited. */
  selectedEvent: CalendarEvent | null
}

/** Tells the assistant which days, events and filters the calendar displays. */
export function useCalendarAssistantContext({
  isOpen,
  isLoading,
  projectId,
  screen,
  period,
  zone,
  search,
  filter,
  data,
  events,
  selectedEvent,
}: CalendarContext): void {
  const { view: periodView, anchor, firstDay, dayAfterLast } = period
  const isFormOpen = screen.name !== 'calendar' && screen.name !== 'detail'
  const detailEvent = screen.name === 'detail' ? selectedEvent : null
  const displayedMonthOrFirstDay = periodView === 'month' ? anchor.slice(0, 7) : firstDay
  const observation = useMemo(
    () =>
      data &&
      describeCalendarForAssistant({
        data,
        label: `${periodView} ${displayedMonthOrFirstDay} (${zone})`,
        events: detailEvent ? [detailEvent] : events,
        isDetail: detailEvent !== null,
      }),
    [data, periodView, displayedMonthOrFirstDay, zone, detailEvent, events],
  )
  const visibleState: PanelFacts = {
    view: screen.name,
    loading: isLoading,
    selected: {
      ...(selectedEvent && { calendar_event_id: selectedEvent.id }),
      project_id: projectId,
      calendar_view: periodView,
      anchor_date: anchor,
      range_start: firstDay,
      range_end_exclusive: dayAfterLast,
      timezone: zone,
    },
    filters: { query: search, filter },
    ...(observation && !isFormOpen && { observation }),
  }
  // While the calendar is collapsed, only say whether it contains input that must not be lost.
  usePanelAdapter({ dirty: isFormOpen, ...(isOpen && visibleState) })
}

interface DisplayedCalendar {
  data: CalendarData
  label: string
  events: readonly CalendarEvent[]
  /** Whether the panel displays a single event with all its details. */
  isDetail: boolean
}

/** Describes the displayed calendar events for the assistant. */
const describeCalendarForAssistant = ({
  data,
  label,
  events,
  isDetail,
}: DisplayedCalendar): IntegrationObservation => ({
  kind: 'calendar',
  label,
  total: events.length,
  coverage:
    'Displayed filtered calendar view. Source completeness and freshness apply separately; hidden calendars and unloaded dates are not included.',
  sources: data.coverage.map(
    ({ source_key, name, complete, stale, synced_at, refresh_pending, message }) => ({
      source_key,
      name,
      complete,
      stale,
      synced_at,
      refresh_pending,
      message,
    }),
  ),
  records: events.map((event) => ({
    id: event.id,
    key: event.key,
    title: event.summary,
    start: event.start,
    end: event.end,
    timezone: event.timezone,
    all_day: event.isAllDay,
    source_key: event.source_key,
    calendar: event.calendar_name,
    provider: event.provider,
    scope: event.scope,
    project_id: event.project_id,
    location: event.location,
    ...(isDetail && { description: event.description }),
    busy: event.busy,
  })),
})
