import { useMemo } from 'react'
import { getMonthGridDays } from '../../../lib/period.ts'
import { formatDateWithOptions, formatLocalIsoDate } from '../../../lib/time.ts'
import { getNoonInUtc } from '../../../lib/timeZones.ts'
import { useClock } from '../../data/useClock.ts'
import { useIncrementallyRenderedList } from '../../data/useIncrementallyRenderedList.ts'
import { Badge, type Tone } from '../controls/Badge.tsx'
import { Chips } from '../controls/Chip.tsx'
import { EmptyState } from '../lists/EmptyState.tsx'
import { LoadMoreAtListEnd } from '../lists/LoadMoreAtListEnd.tsx'
import { List, Row } from '../lists/Row.tsx'
import { Skeleton } from '../lists/Skeleton.tsx'
import { useElementWidth } from '../useElementWidth.ts'
import { MoreEntriesOfDayButton } from './MoreEntriesOfDayButton.tsx'
import './month-calendar.css'

/** An entry on one day of a month calendar. */
export interface DayEntry {
  key: string | number
  /** The date of the entry, such as "2026-12-24". */
  day: string
  title: string
  note?: string | undefined
  /** A word for the entry's status, displayed in the color of `tone`. */
  status?: string | undefined
  tone?: Tone | undefined
  onOpen?: (() => void) | undefined
}

interface MonthCalendarProps {
  /** Accessible name of the calendar, such as "Scheduled posts". */
  label: string
  /** Any date in the displayed month, such as the `start` of its `Period`. */
  month: string
  /** The entries of the month, or undefined until they are loaded. */
  entries: readonly DayEntry[] | undefined
  /**
   * The legend below the calendar, which explains the colors. The list view shows the status of
   * each entry as text instead.
   */
  statuses?: readonly { label: string; tone: Tone }[]
  /** Text for a month without entries. Only shown in the list view. */
  empty: string
}

/**
 * Displays entries in a calendar of one month, or in a list of its days if there isn't enough room.
 */
export function MonthCalendar(props: MonthCalendarProps) {
  const { ref, width } = useElementWidth()
  const View = width < 560 ? MonthAgendaList : MonthGrid
  return (
    <div ref={ref} className="qv-month" aria-busy={!props.entries || undefined}>
      <View {...props} />
    </div>
  )
}

/** Number of entries that a day in the calendar shows. A "more" button shows the others. */
const MAX_VISIBLE_ENTRIES = 3

function MonthGrid({ label, month, entries, statuses = [] }: MonthCalendarProps) {
  const days = getMonthGridDays(month)
  const entriesByDay = useMemo(() => groupEntriesByDay(entries ?? []), [entries])
  const today = useClock(60_000, (now) => formatLocalIsoDate(new Date(now)))
  return (
    <>
      <div className="qv-month-page" role="group" aria-label={label}>
        {days.slice(0, 7).map((day) => (
          <span key={day} className="qv-month-weekday">
            {formatCalendarDay(day, { weekday: 'short' })}
          </span>
        ))}
        {days.map((day) => (
          <section
            key={day}
            aria-label={formatWeekdayAndDate(day)}
            aria-current={day === today ? 'date' : undefined}
            data-outside={day.slice(0, 7) !== month.slice(0, 7) || undefined}
          >
            <b aria-hidden="true">{Number(day.slice(8))}</b>
            <DayEntries
              dayLabel={formatWeekdayAndDate(day)}
              entries={entriesByDay.get(day) ?? []}
            />
          </section>
        ))}
      </div>
      {statuses.length > 0 && (
        <Chips className="qv-month-states" aria-hidden="true">
          {statuses.map(({ label: state, tone }) => (
            <Badge key={state} tone={tone}>
              {state}
            </Badge>
          ))}
        </Chips>
      )}
    </>
  )
}

const DayEntries = ({ dayLabel, entries }: { dayLabel: string; entries: readonly DayEntry[] }) => (
  <>
    {entries.slice(0, MAX_VISIBLE_ENTRIES).map((entry) => (
      <CalendarEntryChip key={entry.key} entry={entry} />
    ))}
    <MoreEntriesOfDayButton
      day={dayLabel}
      count={entries.length - MAX_VISIBLE_ENTRIES}
      label={`Show all ${entries.length} on ${dayLabel}`}
    >
      {() => <DayList entries={entries} />}
    </MoreEntriesOfDayButton>
  </>
)

function CalendarEntryChip({ entry }: { entry: DayEntry }) {
  const { title, note, status, tone, onOpen } = entry
  const chipProps = {
    className: 'qv-month-entry',
    'data-tone': tone,
    title: [title, note, status].filter(Boolean).join(' · '),
  }
  return onOpen ? (
    <button type="button" {...chipProps} aria-label={chipProps.title} onClick={onOpen}>
      <span>{title}</span>
    </button>
  ) : (
    <div {...chipProps}>
      <span>{title}</span>
    </div>
  )
}

const DayList = ({ entries }: { entries: readonly DayEntry[] }) => (
  <List>
    {entries.map(({ key, title, note, status, tone, onOpen }) => (
      <Row
        key={key}
        title={title}
        note={note}
        endContent={status && <Badge tone={tone}>{status}</Badge>}
        onOpen={onOpen}
      />
    ))}
  </List>
)

function MonthAgendaList({ label, month, entries, empty }: MonthCalendarProps) {
  const monthEntries = useMemo(
    () =>
      (entries ?? [])
        .filter(({ day }) => day.slice(0, 7) === month.slice(0, 7))
        .toSorted((one, other) => one.day.localeCompare(other.day)),
    [entries, month],
  )
  const renderedEntries = useIncrementallyRenderedList(monthEntries, month)
  if (!entries) return <Skeleton />
  if (monthEntries.length === 0) return <EmptyState icon="calendar" title={empty} />
  return (
    <div role="group" aria-label={`${label} by day`}>
      {[...groupEntriesByDay(renderedEntries.items)].map(([day, dayEntries]) => (
        <section key={day} className="qv-month-list" aria-label={formatWeekdayAndDate(day)}>
          <h3>{formatCalendarDay(day, { weekday: 'short', month: 'short', day: 'numeric' })}</h3>
          <DayList entries={dayEntries} />
        </section>
      ))}
      <LoadMoreAtListEnd list={renderedEntries} />
    </div>
  )
}

function groupEntriesByDay(entries: readonly DayEntry[]): Map<string, DayEntry[]> {
  const days = new Map<string, DayEntry[]>()
  for (const entry of entries) {
    const dayEntries = days.get(entry.day)
    if (dayEntries) dayEntries.push(entry)
    else days.set(entry.day, [entry])
  }
  return days
}

const formatCalendarDay = (day: string, options: Intl.DateTimeFormatOptions) =>
  formatDateWithOptions(getNoonInUtc(day), { ...options, timeZone: 'UTC' })

const formatWeekdayAndDate = (day: string) =>
  formatCalendarDay(day, { weekday: 'long', month: 'long', day: 'numeric' })
