/*
 * Keeps the plans in a table and serves their list with the number of calendar events and supplies
 * that belong to each. The calendar and the supplies come from the same `world`, and the counts
 * are worked out anew for each request, so they follow changes in either without any bookkeeping
 * here. The table is returned for other code to use.
 */
import { dateFromNow } from '../dates.ts'
import { isChosen } from '../search.ts'
import type { Table, World } from '../world.ts'
import calendar from './calendar.ts'
import supplies from './supplies.ts'

export interface Plan {
  id: number
  name: string
  plan_type: string
  status: 'draft' | 'active' | 'paused' | 'completed' | 'archived'
  /** How its entries are kept: as a tree, as the flat list of older plans, or as mere text. */
  structure_mode: 'canonical_v2' | 'canonical_v1' | 'legacy' | 'source_only'
  row_version: number
  tags: string | null
  start_date: string | null
  end_date: string | null
  instructions: string | null
  folder_id: number | null
  full_text: string
}

/** What the company does step by step. */
export default function plans(world: World): Table<Plan> {
  const { events } = world.use(calendar)
  const items = world.use(supplies)
  const table = world.table<Plan>({ item: 'plan', blank: BLANK, sample: SAMPLE })

  // Events point to a plan by kind and id, and `Number` lets an id kept as text match too.
  // Supplies point to it by name, so an item counts only while its `plan_name` equals the plan's
  // present name.
  const linkedTo = ({ id, name }: Plan) => ({
    calendar: events
      .all()
      .filter(({ link_kind, link_id }) => link_kind === 'plan' && Number(link_id) === id).length,
    reminders: 0,
    supplies: items.all().filter(({ plan_name }) => plan_name === name).length,
    documents: 0,
  })
  // `has_records` looks at the whole table, so a client can tell a filter without matches from
  // having no plans at all.
  world.on('GET /api/plans', ({ query }) => ({
    plans: table
      .all()
      .filter(({ status }) => isChosen(query, 'status_filter', status))
      .map((plan) => ({ ...plan, linked_counts: linkedTo(plan) })),
    has_records: table.all().length > 0,
  }))
  return table
}

const BLANK: Partial<Plan> = {
  plan_type: 'generic',
  status: 'active',
  structure_mode: 'canonical_v2',
  row_version: 1,
  tags: null,
  start_date: null,
  end_date: null,
  instructions: null,
  folder_id: null,
  full_text: '',
}

const SAMPLE: Partial<Plan>[] = [
  {
    name: 'Storm season',
    plan_type: 'project',
    tags: 'yard, safety',
    start_date: dateFromNow(-12),
    end_date: dateFromNow(45),
    full_text:
      'Tarps and ropes into both vans\nTrain the crew on the harness\nCall list for nights',
  },
  {
    name: 'Winter marketing',
    status: 'draft',
    full_text: 'Newsletter before the first snow\nBefore and after pictures of Harbor Street',
  },
  {
    name: 'Crew barbecue',
    plan_type: 'event',
    status: 'completed',
    structure_mode: 'legacy',
    end_date: dateFromNow(-96),
  },
]
