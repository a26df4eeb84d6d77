import { useMemo } from 'react'
import { monthDays } from '../../../lib/period.ts'
import { formatDate, localDate } from '../../../lib/time.ts'
import { noonOf } from '../../../lib/zones.ts'
import { useClock } from '../../data/useClock.ts'
import { useGrowingList } from '../../data/useGrowingList.ts'
import { Badge, type Tone } from '../controls/Badge.tsx'
import { Chips } from '../controls/Chip.tsx'
import { EmptyState } from '../lists/EmptyState.tsx'
import { ListEnd } from '../lists/ListEnd.tsx'
import { List, Row } from '../lists/Row.tsx'
import { Skeleton } from '../lists/Skeleton.tsx'
import { useElementWidth } from '../useElementWidth.ts'
import { DayMore } from './DayMore.tsx'
import './month-calendar.css'

/** An entry on a day of the month. */
export interface DayEntry {
  key: string | number
  /** For example, "2026-12-24". */
  day: string
  title: string
  note?: string | undefined
  /** A word for its status, in the color of `tone`. */
  state?: string | undefined
  tone?: Tone | undefined
  onOpen?: (() => void) | undefined
}

interface MonthCalendarProps {
  /** Name of the calendar: "Scheduled posts". */
  label: string
  /** Any day of the month, such as the `start` of its `Period`. */
  month: string
  /** Undefined until they are loaded. */
  entries: readonly DayEntry[] | undefined
  /** Explains the colors in a calendar. A list contains the status as text. */
  states?: readonly { label: string; tone: Tone }[]
  /** Text for a month without entries, if it is displayed as a list. */
  empty: string
}

/** A calendar with the days of a month, or a list of them if there isn't enough room. */
export function MonthCalendar(props: MonthCalendarProps) {
  const { ref, width } = useElementWidth()
  const byDay = useMemo(() => groupByDay(props.entries ?? []), [props.entries])
  const View = width < 560 ? Agenda : Page
  return (
    <div ref={ref} className="qv-month" aria-busy={!props.entries || undefined}>
      <View {...props} byDay={byDay} />
    </div>
  )
}

interface ViewProps extends MonthCalendarProps {
  byDay: ReadonlyMap<string, readonly DayEntry[]>
}

/** Number of entries per day that are visible immediately. */
const ROOM = 3

function Page({ label, month, byDay, states = [] }: ViewProps) {
  const days = monthDays(month)
  const today = useClock(60_000, (now) => localDate(new Date(now)))
  return (
    <>
      <div className="qv-month-page" role="group" aria-label={label}>
        {days.slice(0, 7).map((day) => (
          <span key={day} className="qv-month-weekday">
            {nameDay(day, { weekday: 'short' })}
          </span>
        ))}
        {days.map((day) => (
          <section
            key={day}
            aria-label={longDay(day)}
            aria-current={day === today ? 'date' : undefined}
            data-outside={day.slice(0, 7) !== month.slice(0, 7) || undefined}
          >
            <b aria-hidden="true">{Number(day.slice(8))}</b>
            <DayEntries day={longDay(day)} entries={byDay.get(day) ?? []} />
          </section>
        ))}
      </div>
      {states.length > 0 && (
        <Chips className="qv-month-states" aria-hidden="true">
          {states.map(({ label: state, tone }) => (
            <Badge key={state} tone={tone}>
              {state}
            </Badge>
          ))}
        </Chips>
      )}
    </>
  )
}

const DayEntries = ({ day, entries }: { day: string; entries: readonly DayEntry[] }) => (
  <>
    {entries.slice(0, ROOM).map((entry) => (
      <DayChip key={entry.key} entry={entry} />
    ))}
    <DayMore day={day} count={entries.length - ROOM} label={`Show all ${entries.length} on ${day}`}>
      {() => <DayList entries={entries} />}
    </DayMore>
  </>
)

function DayChip({ entry }: { entry: DayEntry }) {
  const { title, note, state, tone, onOpen } = entry
  const facts = {
    className: 'qv-month-entry',
    'data-tone': tone,
    title: [title, note, state].filter(Boolean).join(' · '),
  }
  return onOpen ? (
    <button type="button" {...facts} aria-label={facts.title} onClick={onOpen}>
      <span>{title}</span>
    </button>
  ) : (
    <div {...facts}>
      <span>{title}</span>
    </div>
  )
}

const DayList = ({ entries }: { entries: readonly DayEntry[] }) => (
  <List>
    {entries.map(({ key, title, note, state, tone, onOpen }) => (
      <Row
        key={key}
        title={title}
        note={note}
        end={state && <Badge tone={tone}>{state}</Badge>}
        onOpen={onOpen}
      />
    ))}
  </List>
)

function Agenda({ label, month, entries, empty }: ViewProps) {
  const known = useMemo(
    () =>
      (entries ?? [])
        .filter(({ day }) => day.slice(0, 7) === month.slice(0, 7))
        .toSorted((one, other) => one.day.localeCompare(other.day)),
    [entries, month],
  )
  const growing = useGrowingList(known, month)
  if (!entries) return <Skeleton />
  if (known.length === 0) return <EmptyState icon="calendar" title={empty} />
  return (
    <div role="group" aria-label={`${label} by day`}>
      {[...groupByDay(growing.items)].map(([day, ofDay]) => (
        <section key={day} className="qv-month-list" aria-label={longDay(day)}>
          <h3>{nameDay(day, { weekday: 'short', month: 'short', day: 'numeric' })}</h3>
          <DayList entries={ofDay} />
        </section>
      ))}
      <ListEnd list={growing} />
    </div>
  )
}

function groupByDay(entries: readonly DayEntry[]): Map<string, DayEntry[]> {
  const days = new Map<string, DayEntry[]>()
  for (const entry of entries) {
    const known = days.get(entry.day)
    if (known) known.push(entry)
    else days.set(entry.day, [entry])
  }
  return days
}

const nameDay = (day: string, options: Intl.DateTimeFormatOptions) =>
  formatDate(noonOf(day), { ...options, timeZone: 'UTC' })

const longDay = (day: string) => nameDay(day, { weekday: 'long', month: 'long', day: 'numeric' })
