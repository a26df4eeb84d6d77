/*
 * Provides the sample rows that fill the time-tracking tables, and the hours that a first sync
 * imports. Rows refer to people and projects by name, so the names are taken from the company's
 * lists wherever possible. Dates count back from the current day when the module loads, which
 * keeps the sample recent. A short cycle of work days is repeated to produce the logged hours, and
 * the budgets and flags are matched to that cycle.
 */
import { JOBS, PEOPLE } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import type { HourBudget, KnownWorker, ProjectAlias, TimeEntry, TimeFlag } from './time.ts'

/**
 * People and jobs are picked by position, so reordering `PEOPLE` or `JOBS` would assign the sample
 * work to others.
 */
const [maya, tom, priya] = PEOPLE
const [harborStreet, bakery, oakLane, chapel] = JOBS

/** Name of a contractor in the sample data, who has no user account. */
export const CONTRACTOR = 'Jonathan Reed'

/**
 * "T. Okafor" is a second row with Tom's display name. It shows how a name from an external
 * service is mapped to a known person.
 */
export const WORKERS: Partial<KnownWorker>[] = [
  ...PEOPLE.filter(({ role }) => role !== 'client').map(({ id, name }) => ({
    external_name: name,
    display_name: name,
    user_id: id,
    source: 'staff',
  })),
  { external_name: CONTRACTOR, display_name: CONTRACTOR },
  { external_name: 'T. Okafor', display_name: tom.name, source: 'harvest' },
  { external_name: 'Sam Field', display_name: 'Sam Field', is_archived: true },
]

export const PROJECT_ALIASES: Partial<ProjectAlias>[] = [
  { external_project: 'Harbor St. (roof)', display_project: harborStreet.name, source: 'harvest' },
]

type Work = [name: string, project: string, hours: number, description: string]

/** The logged work of five sample days. `ENTRIES` repeats them for six weeks. */
const DAYS: Work[][] = [
  [
    [tom.name, harborStreet.name, 7.5, 'Removed old shingles, south side'],
    [priya.name, harborStreet.name, 7, 'Underlayment, south side'],
    [maya.name, bakery.name, 1.25, 'Measured the gutters with Joan'],
  ],
  [
    [tom.name, harborStreet.name, 8, 'Battens and underlayment'],
    [CONTRACTOR, harborStreet.name, 6, 'Tarps before the rain'],
  ],
  [
    [priya.name, bakery.name, 5.5, 'Old gutters down'],
    [tom.name, oakLane.name, 3, 'Two broken valleys'],
    [maya.name, harborStreet.name, 2, 'Insurance paperwork'],
  ],
  [
    [tom.name, bakery.name, 6.5, 'Brackets and new gutters'],
    [priya.name, oakLane.name, 4.25, 'Chimney flashing'],
  ],
  [
    [priya.name, harborStreet.name, 7.75, 'First three rows of shingles'],
    [CONTRACTOR, chapel.name, 4, 'Slates lost in the storm'],
    [maya.name, 'Yard', 1.5, 'Stock and orders'],
  ],
]

/**
 * The source rotates with the day and the position in it: day 3, index 0 gives "staff", and day 1,
 * index 1 gives "manual". `ENTRIES` keeps five days of each seven, 30 in all, so each element of
 * `DAYS` occurs six times.
 */
const SOURCES = ['manual', 'timer', 'manual', 'staff']

/** Sample working hours of the last six weeks. */
export const ENTRIES: Partial<TimeEntry>[] = Array.from({ length: 42 }, (_, day) => day)
  .filter((day) => day < 2 || day % 7 < 5)
  .flatMap((day) =>
    (DAYS[day % DAYS.length] ?? []).map(
      ([worker_name, project_name, hours, description], index) => ({
        worker_name,
        project_name,
        hours,
        description,
        work_date: dateFromNow(-day),
        source: SOURCES[(day + index) % SOURCES.length] ?? 'manual',
      }),
    ),
  )

/**
 * One round of `DAYS` has 13.25 hours for the bakery, so six rounds make 79.5 of 75 hours, or
 * 106%. Harbor Street gets 6 × 38.25 = 229.5 of 280 hours, about 82%.
 */
export const BUDGETS: Partial<HourBudget>[] = [
  { project_name: harborStreet.name, budget_hours: 280 },
  { project_name: bakery.name, budget_hours: 75 },
  { project_name: 'Yard', budget_hours: 8, period: 'monthly' },
]

/**
 * The dates match `DAYS`: its element 2 has Tom's three hours at Oak Lane, and element 4 the
 * contractor's work at the chapel. Reordering `DAYS` would leave these flags without their
 * entries.
 */
export const FLAGS: Partial<TimeFlag>[] = [
  {
    flag_type: 'outlier_high',
    worker_name: tom.name,
    project_name: oakLane.name,
    work_date: dateFromNow(-2),
    flag_reason: 'Two valleys took three hours. The last five took less than two.',
    baseline_min: 1,
    baseline_max: 2,
    baseline_source: 'account_learned',
  },
  {
    flag_type: 'stale_task',
    worker_name: CONTRACTOR,
    project_name: chapel.name,
    work_date: dateFromNow(-4),
    flag_reason: 'No hours have been logged for four days, and the job isn’t done.',
  },
]

/** Sample working hours that are imported when an external service is synced for the first time. */
export const IMPORTED: Record<string, Partial<TimeEntry>[]> = {
  harvest: [
    { worker_name: tom.name, project_name: harborStreet.name, hours: 2.5, description: 'Ridge' },
    { worker_name: priya.name, project_name: 'Yard', hours: 1, description: null },
  ],
  upwork: [{ worker_name: 'Lena Fuchs', project_name: 'Website', hours: 3.5, description: null }],
  paymo: [
    { worker_name: priya.name, project_name: bakery.name, hours: 4, description: 'Downspouts' },
  ],
}
