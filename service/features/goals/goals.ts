/*
 * Stores the user’s goals and prepares them for the app, the dashboard and the goal actions. A
 * goal takes its measured values either from its own history or from a log inside a plan;
 * `getGoalProgressHistory` makes this choice, and the chart, the current text and the progress
 * pages build on it. Changes made through `changeGoalWithUndo` keep the state before them. The
 * sample goals are added at startup, after the plans and tasks are available, since they may link
 * to a plan. The function returns the table itself, extended by the methods that other features
 * need.
 */
import { matchesFilter } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import dashboard from '../home/dashboard.ts'
import plans from '../plans/plans.ts'
import reminders from '../reminders/reminders.ts'
import { createGoalChartData, getProgressPercent, type GoalRecord } from './progress.ts'
import { GOALS, createGoalHistory } from './sample.ts'

export interface StoredGoal {
  id: number
  /**
   * Also part of `source_hash`, which tells whether the pages of a progress history still belong
   * together.
   */
  revision: number
  /**
   * When the goal was last changed, as a number that increases with each change of any goal. The
   * goal with the highest value is listed first.
   */
  touched: number
  title: string
  outcome: string
  status: 'active' | 'paused' | 'completed' | 'archived' | 'deleted'
  /**
   * Empty if the goal has no target date.
   */
  target_date: string
  tracking_type: 'none' | 'number' | 'text'
  text_target: string
  metric_unit: string
  /**
   * Null counts as 0 when the progress is calculated.
   */
  metric_start: number | null
  metric_target: number | null
  steps: { id: number; title: string; completed: boolean; task_id: number | null }[]
  /** Everything that was recorded for the goal, newest first. */
  history: GoalRecord[]
  outputs: StoredOutput[]
  /**
   * The log, inside a plan, from which the goal takes its measured values. Null if it has its own
   * values.
   */
  source: { plan_id: number; log: string } | null
  support_mode: 'asked' | 'briefings' | 'scheduled'
  support_help: string[]
  /**
   * The check-in as it was saved, which may be in the past. Use `getNextCheckInTime` for the
   * upcoming one.
   */
  next_check_at: string | null
  check_every_days: number
  quiet_start: number
  quiet_end: number
  check_bell: boolean
  check_email: boolean
  /**
   * Needed to undo the last change of the goal: the state before it, and the ID of the measured
   * value that the change has added to a plan.
   */
  before: { goal: Partial<StoredGoal>; entry: string | null } | null
}

/** A task, plan or other work that supports a goal. It may not have been created yet. */
export interface StoredOutput {
  id: number
  /**
   * For “plan”, “daily_task” and “reminder”, `resource_id` points to a record of that kind. A
   * “capability” is a plain reference without a record.
   */
  kind: string
  title: string
  relationship: string
  status: 'delivered' | 'queued' | 'needs_attention'
  context: string
  error_message: string
  resource_id: number | null
  /** If this is a task for one step of the goal, the id of that step. */
  step_id: number | null
}

/**
 * Used for the list of goals as well as for the progress history.
 */
const PAGE_SIZE = 10

/** Endpoints for the user's goals, with their steps, progress and linked work. */
export default function goals(world: World) {
  // A counter instead of a timestamp, so that two changes within the same millisecond still have a
  // clear order.
  let writes = 0
  const planTable = world.use(plans)
  const tasks = world.use(dailyTasks)
  const table = world.table<StoredGoal>({
    item: 'goal',
    revision: true,
    blank: DEFAULT_FIELDS,
    save: (goal) => ({ ...goal, touched: ++writes }),
    sort: (a, b) => b.touched - a.touched,
    check: {
      // A check gives the message for the user if the value is wrong, and false if it’s fine.
      title: (title) => !title?.trim() && 'Give the goal a name.',
      metric_unit: (unit, goal) =>
        goal.tracking_type === 'number' && !unit?.trim() && 'Choose a unit for the number.',
    },
  })

  // `readings`, `log` and `isDeleted` are taken out here, so that the spread of `sample` doesn’t
  // store them in the goal. The readings become its history instead.
  for (const { log, readings: _, steps = [], isDeleted, ...sample } of GOALS) {
    const plan = planTable.all().find(({ name }) => name === log?.plan)
    // The samples name their plan and log by title, because the IDs only exist once the plans have
    // been created. Without a match for both, the goal uses its own history.
    const entry = plan && planTable.getEntries(plan.id).find(({ title }) => title === log?.title)
    const goal = table.add({
      ...sample,
      steps: steps.map(([title, completed = false]) => ({
        id: world.nextId(),
        title,
        completed,
        task_id: null,
      })),
      history: createGoalHistory({ ...sample, readings: _ ?? [] }, world.nextId),
      ...(plan && entry && { source: { plan_id: plan.id, log: entry.uuid } }),
    })
    if (plan) linkResourceToGoal(goal.id, 'plan', plan.id, 'Progress source')
    // Has to be the last step. The state kept for “undo” then includes the link, and the goal
    // appears among the deleted ones, which are only listed if they can be restored.
    if (isDeleted) changeGoalWithUndo(goal.id, () => ({ status: 'deleted' }))
  }

  /**
   * Returns the measured values in the plan log of a goal, newest first, or null if the log no
   * longer exists.
   */
  function getValuesFromPlanLog({ source }: StoredGoal): GoalRecord[] | null {
    const plan = source && planTable.find(source.plan_id)
    const all = plan ? planTable.getEntries(plan.id) : []
    // Null means that the log itself is gone or that the goal has none. A log that exists but has
    // no readings gives an empty list, and callers treat the two differently.
    if (!all.some(({ uuid }) => uuid === source?.log)) return null
    return all
      .filter(({ parent_id }) => parent_id === source?.log)
      .map((entry) => {
        // An empty value becomes null, so the reading counts as a text entry. Readings without a
        // date get an empty `created_at` and end up last in the sorting below.
        const progressLogFields = (entry.fields['log'] ?? {}) as Partial<Record<string, string>>
        return {
          id: entry.id,
          action: 'log',
          title: entry.title,
          note: entry.body ?? '',
          value: progressLogFields['value'] || null,
          unit: progressLogFields['unit'] ?? '',
          mode: (progressLogFields['mode'] ?? 'measurement') as GoalRecord['mode'],
          recorded_at: progressLogFields['recorded_at'] ?? null,
          created_at: progressLogFields['recorded_at'] ?? '',
        }
      })
      .toSorted((a, b) => b.created_at.localeCompare(a.created_at))
  }

  // If the linked log is gone, the result is empty. It doesn’t fall back to the goal’s own
  // history, which would mix two different sources.
  const getGoalProgressHistory = (goal: StoredGoal) =>
    goal.source ? (getValuesFromPlanLog(goal) ?? []) : goal.history
  const getSourceLogTitle = ({ source }: StoredGoal) =>
    source
      ? planTable.getEntries(source.plan_id).find(({ uuid }) => uuid === source.log)?.title
      : undefined
  const getGoalChartData = (goal: StoredGoal) => ({
    ...createGoalChartData(getGoalProgressHistory(goal), goal, getSourceLogTitle(goal)),
    ...(goal.source && getValuesFromPlanLog(goal) === null && { available: false }),
  })

  // Describes the linked log with its 8 newest readings. For 11 readings, `omitted_entry_details`
  // is 3. If the log is gone, the plan is still named, but nothing can be added.
  function getProgressLogDetails(goal: StoredGoal) {
    if (!goal.source) return null
    const entries = getValuesFromPlanLog(goal)
    const latestEntries = (entries ?? []).slice(0, 8)
    return {
      plan_id: goal.source.plan_id,
      plan_title: planTable.find(goal.source.plan_id)?.name ?? '',
      log_title: getSourceLogTitle(goal) ?? '',
      available: entries !== null,
      can_add: entries !== null,
      latest: latestEntries[0] ?? null,
      entries: latestEntries.map(({ note, ...entry }) => ({ ...entry, body: note })),
      omitted_entry_details: (entries?.length ?? 0) - latestEntries.length,
    }
  }

  const findResource: Partial<Record<string, (id: number | null) => object | undefined>> = {
    plan: planTable.find,
    daily_task: tasks.find,
    reminder: (id) => world.use(reminders).table.find(id),
  }
  // A kind without a lookup in `findResource` counts as unavailable, just like a record that was
  // deleted.
  const isOutputAvailable = ({ kind, resource_id }: StoredOutput) =>
    kind === 'capability' || findResource[kind]?.(resource_id) !== undefined

  // If a step is linked to a task, the task decides, and the step’s own `completed` value is
  // ignored. A deleted task counts as not done.
  const isStepDone = ({ task_id, completed }: StoredGoal['steps'][number]) =>
    task_id === null ? completed : Boolean(tasks.find(task_id)?.completed_at)

  /** Converts a goal to the format that is sent to the app. */
  function toGoalResponse(goal: StoredGoal) {
    // Internal fields are left out and partly return in another form: `before` as `can_undo`,
    // `source` as `progress_source`. The spread of `facts` has to come first below, because
    // `steps`, `outputs` and `next_check_at` replace stored values of the same name.
    const { before, source: _, touched: __, support_help, history, ...facts } = goal
    const graphics = getGoalChartData(goal)
    const latest = graphics.series[0]?.latest.value ?? null
    const { tracking_type, metric_start, metric_target } = goal
    const isNumber = tracking_type === 'number'
    return {
      ...facts,
      text_current:
        tracking_type === 'text'
          ? (getGoalProgressHistory(goal).find(({ value }) => value)?.value ?? null)
          : null,
      metric_current: isNumber ? latest : null,
      outcome_percent:
        isNumber && latest !== null && metric_target !== null
          ? getProgressPercent(latest, metric_start ?? 0, metric_target)
          : null,
      can_undo: before !== null,
      next_check_at: getNextCheckInTime(goal),
      steps: goal.steps.map((step) => ({
        id: step.id,
        title: step.title,
        completed: isStepDone(step),
        linked_task: step.task_id,
      })),
      history: history.map(({ value, unit, ...entry }) => ({
        ...entry,
        metric_value: value && !Number.isNaN(Number(value)) ? Number(value) : null,
        metric_unit: unit,
      })),
      outputs: goal.outputs.map((output) => ({ ...output, available: isOutputAvailable(output) })),
      creation_available: { plan: true, daily_task: true },
      progress_source: getProgressLogDetails(goal),
      progress_graphics: graphics,
      support_help_json: JSON.stringify(support_help),
    }
  }

  /** Changes a goal, and keeps its previous state for "Undo". */
  function changeGoalWithUndo(
    id: number,
    getChanges: (goal: StoredGoal) => Partial<StoredGoal> | void,
    entry: string | null = null,
  ) {
    // The kept state leaves out `id` and `revision`, so undoing never turns the revision back, and
    // `before`, so that old states don’t pile up inside each other. It’s a shallow copy: change
    // `steps`, `history` and `outputs` by creating new arrays, because adding to them in place
    // would alter the kept state, too.
    const { id: _, revision: __, before: ___, ...goal } = table.get(id)
    // `getChanges` may return nothing, for example if a reading only went to a plan. `before`
    // comes last, so that the changes can’t replace it.
    return table.change(id, { ...getChanges(table.get(id)), before: { goal, entry } })
  }

  function linkResourceToGoal(
    goalId: number,
    kind: string,
    resource_id: number,
    relationship = 'Supporting work',
  ) {
    // Linking the same record again replaces the old link. It keeps its ID but moves to the end,
    // with the new relationship and the current title. This doesn’t store a state for “undo”;
    // callers that need one save it first.
    const { outputs } = table.get(goalId)
    const existing = outputs.find((it) => it.kind === kind && it.resource_id === resource_id)
    const link: StoredOutput = {
      ...BLANK_OUTPUT,
      id: existing?.id ?? world.nextId(),
      kind,
      resource_id,
      relationship,
      title: getLinkedResourceTitle(kind, resource_id),
    }
    return table.change(goalId, { outputs: [...outputs.filter((it) => it !== existing), link] })
  }

  // The title is copied into the link, so renaming the record later doesn’t change it there. An
  // unsupported kind is refused here, before the goal is changed.
  function getLinkedResourceTitle(kind: string, id: number): string {
    if (kind === 'plan') return planTable.get(id).name
    if (kind === 'daily_task') return tasks.get(id).title
    if (kind === 'reminder') return world.use(reminders).table.get(id).message
    throw refuse(422, 'This can’t be linked to a goal.')
  }

  world.on('GET /api/goals', ({ query }) => {
    // An absent or invalid offset counts as 0. With 23 matches, offset 10 gives 10 goals and
    // `more` is true, while offset 20 gives the last 3 and `more` is false.
    const offset = Number(query.get('offset')) || 0
    const matches = table
      .all()
      .filter(
        ({ status, before }) =>
          matchesFilter(query, 'status', status) && (status !== 'deleted' || before),
      )
    return {
      goals: matches.slice(offset, offset + PAGE_SIZE).map(toGoalResponse),
      more: matches.length > offset + PAGE_SIZE,
      total: matches.length,
      enabled: true,
      storage_ready: true,
    }
  })
  world.on('GET /api/goals/:id', ({ params }) => ({ goal: toGoalResponse(table.get(params.id)) }))
  world.on('GET /api/goals/:id/progress', ({ params, query }) => {
    const goal = table.get(params.id)
    // The number of records is included because readings can be added to a plan log without
    // changing the revision of the goal. Revision 4 with 12 records gives “4-12”.
    const source_hash = `${goal.revision}-${getGoalProgressHistory(goal).length}`
    const knownHash = query.get('source_hash')
    // The first page is requested without a hash. If records were added between two pages, the
    // offsets would have shifted, and entries would be repeated or left out.
    if (knownHash && knownHash !== source_hash)
      throw refuse(409, 'The history has changed. Refresh it to continue.')
    const offset = Number(query.get('offset')) || 0
    const records = getGoalProgressHistory(goal)
    // With 25 records, offset 10 leads to 20, and offset 20 leads to null, which ends the paging.
    // `record_coverage` below covers all records, not just this page.
    const next = offset + PAGE_SIZE
    return {
      ...getGoalChartData(goal),
      source: goal.source
        ? `${planTable.find(goal.source.plan_id)?.name} → ${getSourceLogTitle(goal)}`
        : 'Your updates in Goals',
      coverage:
        'The chart shows every dated measurement. Notes without a number only appear in the history.',
      interpretation: 'It shows what changed, but not why.',
      records: records.slice(offset, next).map((entry) => ({
        ...entry,
        date_label: entry.value ? 'Measured' : 'Written',
        reversed: false,
      })),
      next_offset: next < records.length ? next : null,
      source_hash,
      record_coverage: records
        .filter(({ value }) => !value)
        .map(({ id }) => ({
          id: String(id),
          reason: 'Not on the chart: it doesn’t have a measurement.',
        })),
    }
  })

  // Filters before it cuts off, so that paused or completed goals don’t take up one of the three
  // places.
  world.use(dashboard).registerSection('goals', () => ({
    items: table
      .all()
      .filter(({ status }) => status === 'active')
      .slice(0, 3)
      .map(toGoalResponse)
      .map((goal) => ({
        id: goal.id,
        title: goal.title,
        tracking_type: goal.tracking_type,
        text_current: goal.text_current,
        text_target: goal.text_target,
        current: goal.metric_current,
        start: goal.metric_start,
        target: goal.metric_target,
        unit: goal.metric_unit,
      })),
  }))

  // `Object.assign` adds the methods to the table itself, so `world.use(goals)` offers the usual
  // table methods, too.
  return Object.assign(table, {
    toResponse: toGoalResponse,
    saveGoalChange: changeGoalWithUndo,
    addLink: linkResourceToGoal,
    getLog: getValuesFromPlanLog,
  })
}

const DAY_MS = 86_400_000

/**
 * Returns the time of a goal's next check-in. Missed check-ins are skipped, and the interval stays
 * the same.
 */
export function getNextCheckInTime({ next_check_at, check_every_days }: StoredGoal): string | null {
  if (!next_check_at) return null
  // Intervals below 1 day count as 1, which also avoids a division by zero in the next line.
  const [first, distance] = [Date.parse(next_check_at), Math.max(1, check_every_days) * DAY_MS]
  // Counts the intervals until the first check-in that isn’t in the past. If the first one was 10
  // days ago and the interval is 7 days, 10 / 7 is rounded up to 2, so the next one is 14 days
  // after the first, 4 days from now. A first check-in in the future gives 0 and stays as it is.
  const passed = Math.max(0, Math.ceil((Date.now() - first) / distance))
  return new Date(first + passed * distance).toISOString()
}

/**
 * A base to spread into new links. Whoever uses it has to set an ID of its own, because “unlink”
 * finds links by ID.
 */
export const BLANK_OUTPUT: StoredOutput = {
  id: 0,
  kind: '',
  title: '',
  relationship: '',
  status: 'delivered',
  context: '',
  error_message: '',
  resource_id: null,
  step_id: null,
}

/**
 * `title` has no default, so a goal that’s created without one fails the check of the table.
 */
const DEFAULT_FIELDS: Partial<StoredGoal> = {
  outcome: '',
  status: 'active',
  target_date: '',
  tracking_type: 'none',
  text_target: '',
  metric_unit: '',
  metric_start: null,
  metric_target: null,
  steps: [],
  history: [],
  outputs: [],
  source: null,
  support_mode: 'asked',
  support_help: ['check_in'],
  next_check_at: null,
  check_every_days: 7,
  quiet_start: 22,
  quiet_end: 8,
  check_bell: false,
  check_email: false,
  before: null,
}
