/*
 * Keeps routines and their runs in two tables and lets an active routine be test-run. A run starts
 * as `running` and is finished by a delayed job, with a text chosen by the routine's slug. During
 * setup each active routine also gets one successful run from the day before. Both tables are
 * returned, so other code can read or change a run while it is under way.
 */
import { PEOPLE } from '../company.ts'
import { daysFromNow } from '../dates.ts'
import { refuse, type World } from '../world.ts'

export interface Routine {
  id: number
  name: string
  /** In the chat "/storm-watch" starts it. */
  slug: string
  description: string
  status: 'active' | 'draft' | 'paused' | 'archived'
  trigger_type: 'chat' | 'schedule' | 'manual'
  trigger_cron: string | null
  output_destination: string | null
  has_subroutines: 0 | 1
  output_config: Record<string, unknown>
  owner_id: number
}

export interface RoutineRun {
  id: number
  routine_id: number
  status: 'queued' | 'running' | 'success' | 'failure' | 'cancelled'
  is_dry_run: 0 | 1
  started_at: string
  output: string | null
}

/** Standing work of the assistant, and what came of it. */
export default function routines(world: World) {
  const table = world.table<Routine>({ item: 'routine', blank: BLANK, sample: SAMPLE })
  const runs = world.table<RoutineRun>({
    item: 'run',
    // A function rather than an object, so that `started_at` can be taken when a run is added and
    // not once during setup.
    blank: () => ({
      status: 'running',
      is_dry_run: 0,
      started_at: new Date().toISOString(),
      output: null,
    }),
  })
  // Among the samples these are the quotes and the storm watch; the paused and the draft routine
  // start without a run.
  for (const { id, slug } of table.all().filter(({ status }) => status === 'active')) {
    const started_at = daysFromNow(-1, '07:00')
    runs.add({ routine_id: id, status: 'success', started_at, output: resultOf(slug) })
  }

  world.on('POST /api/routines/:id/test-run', ({ params, json }) => {
    const { id, name, slug, status } = table.get(params.id)
    if (status !== 'active') throw refuse(422, 'Activate this routine before running it.')
    // Accepts 1 as a number or as text. A missing flag becomes NaN and counts as not dry.
    const isDry = Number(json()['dry_run']) === 1
    const run = runs.add({ routine_id: id, is_dry_run: isDry ? 1 : 0 })
    // Six seconds later the run is looked up again: one that was cancelled or removed in the
    // meantime is left as it is.
    world.job(6000, () => {
      if (runs.find(run.id)?.status === 'running')
        runs.change(run.id, { status: 'success', output: resultOf(slug) })
    })
    return { success: true, message: isDry ? `Dry test of “${name}” queued.` : `“${name}” queued.` }
  })
  return { routines: table, runs }
}

const [maya, tom] = PEOPLE

/**
 * What a routine has unless it says otherwise. 'New permits' names no status, so it is a draft and
 * a test run of it is refused with 422.
 */
const BLANK: Partial<Routine> = {
  description: '',
  status: 'draft',
  trigger_type: 'manual',
  trigger_cron: null,
  output_destination: 'chat',
  has_subroutines: 0,
  output_config: {},
  owner_id: maya.id,
}

const SAMPLE: Partial<Routine>[] = [
  {
    name: 'Quotes that run out',
    slug: 'quotes-that-run-out',
    description: 'Every morning, list the quotes that run out this week and whom to call.',
    status: 'active',
    trigger_type: 'schedule',
    trigger_cron: '0 7 * * 1-5',
  },
  {
    name: 'Storm watch',
    slug: 'storm-watch',
    description: 'Look at the forecast for the roofs that are open this week.',
    status: 'active',
    owner_id: tom.id,
  },
  {
    name: 'Ladder inspections',
    slug: 'ladder-inspections',
    description: 'Remind the crew of ladders whose inspection runs out.',
    status: 'paused',
  },
  {
    name: 'New permits',
    slug: 'new-permits',
    description: 'Read the city’s list of building permits and tell me which need a roof.',
  },
]

/**
 * The slug is the key: 'storm-watch' has a text of its own, while 'ladder-inspections' gets the
 * general sentence.
 */
const resultOf = (slug: string) => RESULTS[slug] ?? 'Nothing new since the last run.'

const RESULTS: Record<string, string> = {
  'quotes-that-run-out':
    '**Harbor Street roof** runs out this week: call Dana Whitfield. The other two have time.',
  'storm-watch': 'Wind from the west tomorrow. Tie the tarps on **Harbor Street** before noon.',
}
