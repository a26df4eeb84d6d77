/*
 * Shows a month calendar below a period selector, with the same fixed jobs placed in whichever
 * month is selected.
 */
import { getWeekOrMonthPeriod } from '../../../lib/period.ts'
import { useSelectedPeriod } from '../../data/useSelectedPeriod.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { PeriodSelector } from '../controls/PeriodSelector.tsx'
import { MonthCalendar, type DayEntry } from './MonthCalendar.tsx'

/**
 * Day 12 has four jobs, one more than a day in the grid displays, so three appear above a "+1
 * more" button.
 */
const JOBS: readonly [number, string, DayEntry['tone'], string][] = [
  [3, 'Harbor Street: scaffold', 'success', 'Done'],
  [3, 'Call Joan Milton', 'success', 'Done'],
  [12, 'Milton Bakery gutters', 'info', 'Planned'],
  [12, 'Order shingles', 'warning', 'Waits'],
  [12, 'Inspect the ladders', 'neutral', 'Planned'],
  [12, 'Oak Lane repair', 'error', 'Late'],
  [24, 'Dunmore Hill chapel', undefined, 'Planned'],
]

export default {
  title: 'Month',
  examples: {
    'A page, or a list where there is little room': () => {
      const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
      // Keeps the year and month of the start, so "2026-12-01" and day 3 give "2026-12-03". Days
      // above 28 would be missing in some months.
      const entries = JOBS.map(([day, title, tone, state], key) => ({
        key,
        day: `${month.start.slice(0, 8)}${String(day).padStart(2, '0')}`,
        title,
        note: 'Brightwater Roofing',
        tone,
        status: state,
        // Even an empty handler makes the grid render entries as buttons.
        onOpen: () => {},
      }))
      return (
        <div>
          <PeriodSelector allowsFuture value={month} onChange={setMonth} />
          <MonthCalendar
            label="Work"
            month={month.start}
            entries={entries}
            empty="No work this month"
          />
        </div>
      )
    },
  },
} satisfies GalleryEntry
