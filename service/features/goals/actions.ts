/*
 * Changes goals on request of the app or of other features. A request is resolved to a stored
 * goal, `runGoalAction` picks the function for the named action, and this function saves the goal
 * and returns it with a message for the user. Then the check-in reminder is brought in line with
 * the saved goal. Creating a goal skips these steps, as there’s no goal to look up yet. Most
 * actions save through `saveGoalChange`, which keeps one earlier state for “undo”.
 */
import { formatLocalIsoDateTime } from '../../../src/lib/time.ts'
import { refuse, type World } from '../../world/world.ts'
import plans from '../plans/plans.ts'
import reminders from '../reminders/reminders.ts'
import goals, { BLANK_OUTPUT, getNextCheckInTime, type StoredGoal } from './goals.ts'
import type { GoalRecord } from './progress.ts'

/** The data of a request that changes a goal. Each action only uses a few of these fields. */
type Data = Partial<
  Pick<
    StoredGoal,
    (typeof GOAL_FIELDS)[number] | 'status' | 'next_check_at' | 'quiet_start' | 'quiet_end'
  > & {
    goal_id: number
    revision: number
    note: string
    /**
     * Converted to a string before it’s stored, both in the goal’s own history and in a plan log.
     */
    value: string | number
    recorded_at: string
    unit: string
    step_id: number
    completed: boolean
    kind: string
    resource_id: string
    log_id: string
    relationship: string
    output_id: number
    label: string
    context: string
    /**
     * This field and `help`, `every_days`, `bell` and `email` have other names in the stored goal:
     * `support_mode`, `support_help`, `check_every_days`, `check_bell` and `check_email`.
     */
    mode: StoredGoal['support_mode']
    help: string[]
    every_days: number
    bell: boolean
    email: boolean
  }
>

/** Endpoint for all actions on a goal. The request names the action. */
export default function goalActions(world: World) {
  const planTable = world.use(plans)
  const table = world.use(goals)
  const { saveGoalChange } = table

  // `input` comes last, so it can replace any default. A record without a value, such as a note,
  // keeps null and therefore stays off the chart.
  const createGoalRecord = (action: string, input: Partial<GoalRecord>): GoalRecord => {
    const now = new Date().toISOString()
    return {
      id: world.nextId(),
      action,
      title: '',
      note: '',
      value: null,
      unit: '',
      mode: 'measurement',
      recorded_at: now,
      created_at: now,
      ...input,
    }
  }

  /** Adds a measured value to the log of a plan. The goal's progress is based on this log. */
  function logValueInLinkedPlan(
    { source }: StoredGoal,
    { value, note, recorded_at, unit }: Data,
  ): string {
    // Must come before the reading is added, so that a goal whose plan is gone is refused without
    // writing anything.
    if (!source || !planTable.find(source.plan_id))
      throw refuse(422, 'The linked log is unavailable.')
    const reading = { value: String(value), note, recorded_at, unit }
    return planTable.addReading(source.plan_id, source.log, reading)
  }

  // Each function has to return the goal as it is after its last write, because the reminder and
  // the response are both based on it.
  const ACTIONS: Record<string, (goal: StoredGoal, data: Data) => [StoredGoal, string]> = {
    update: ({ id }, data) => [saveGoalChange(id, () => pickGoalFields(data)), 'Goal saved.'],
    status: ({ id }, { status }) => [
      saveGoalChange(id, () => ({ status: status ?? 'active' })),
      `The goal is ${status}.`,
    ],
    // Only the status changes. The goal stays in the table with its previous state, which is what
    // makes “undo” possible.
    delete: ({ id }) => [
      saveGoalChange(id, () => ({ status: 'deleted' })),
      'Goal deleted. It can still be restored.',
    ],
    undo({ id, before }) {
      if (!before) throw refuse(422, 'There’s nothing to undo.')
      // `before` holds the ID of the added reading but not its plan, so all plans are searched for
      // it.
      for (const [plan, entries] of planTable.entries)
        if (before.entry)
          planTable.entries.set(
            plan,
            entries.filter(({ uuid }) => uuid !== before.entry),
          )
      // Saves directly instead of through `saveGoalChange`, and clears `before`. There’s only one
      // step to go back, so a second “undo” in a row is refused.
      return [table.change(id, { ...before.goal, before: null }), 'The last change was undone.']
    },
    // New records go to the front. `isGoalBehindSchedule` depends on this order, as it takes the
    // last record as the beginning of the goal.
    note({ id }, { note }) {
      if (!note?.trim()) throw refuse(422, 'Write a note first.')
      return [
        saveGoalChange(id, ({ history }) => ({
          history: [createGoalRecord('note', { note }), ...history],
        })),
        'Note saved.',
      ]
    },
    progress(goal, data) {
      const { id, metric_unit: unit, source } = goal
      // With a linked log, the value goes to the plan and the goal itself gets no new fields. The
      // reading is added before `saveGoalChange` runs, because it’s an argument of that call. If
      // it’s refused, the goal stays untouched; otherwise its ID is kept, so that “undo” can
      // remove it.
      if (source)
        return [
          saveGoalChange(id, () => {}, logValueInLinkedPlan(goal, data)),
          'Reading added to your Plan log.',
        ]
      const reading = createGoalRecord('progress', {
        value: String(data.value),
        note: data.note ?? '',
        unit,
      })
      return [
        saveGoalChange(id, ({ history }) => ({ history: [reading, ...history] })),
        'Progress saved.',
      ]
    },
    add_step({ id }, { title }) {
      if (!title?.trim()) throw refuse(422, 'Enter a step.')
      const step = { id: world.nextId(), title, completed: false, task_id: null }
      return [saveGoalChange(id, ({ steps }) => ({ steps: [...steps, step] })), 'Step added.']
    },
    step: ({ id }, { step_id, completed }) => [
      saveGoalChange(id, ({ steps }) => ({
        steps: steps.map((step) =>
          step.id === Number(step_id) ? { ...step, completed: Boolean(completed) } : step,
        ),
      })),
      completed ? 'Step completed.' : 'Step reopened.',
    ],
    // The source is saved first, which also stores the state for “undo”. `addLink` doesn’t store
    // one, so undoing restores both the earlier source and the earlier links.
    link({ id }, { kind, resource_id, log_id, relationship }) {
      const resource = Number(resource_id)
      saveGoalChange(id, () => ({
        ...(log_id && { source: { plan_id: resource, log: log_id } }),
        ...(relationship === 'support' && { source: null }),
      }))
      const linked = table.addLink(id, kind ?? '', resource, log_id ? 'Progress source' : undefined)
      return [linked, log_id ? 'This log now feeds the goal.' : 'Linked.']
    },
    unlink: ({ id }, { output_id }) => [
      saveGoalChange(id, ({ outputs, source }) => {
        const gone = outputs.find((output) => output.id === Number(output_id))
        // Removing the plan that feeds the goal must also clear the source. Otherwise, the goal
        // would still take its values from a plan that it no longer lists. An unknown ID removes
        // nothing.
        const isSource = gone?.kind === 'plan' && gone.resource_id === source?.plan_id
        return {
          outputs: outputs.filter((output) => output !== gone),
          source: isSource ? null : source,
        }
      }),
      'The link was removed.',
    ],
    source: ({ id }, { label, context }) => [
      saveGoalChange(id, ({ outputs }) => ({
        outputs: [
          ...outputs,
          {
            ...BLANK_OUTPUT,
            id: world.nextId(),
            kind: 'capability',
            title: label ?? '',
            context: context ?? '',
          },
        ],
      })),
      'Reference saved.',
    ],
    // Clearing the check-in time makes `saveOrDeleteCheckInReminder` delete the reminder
    // afterwards.
    support: ({ id }, { mode, help }) => [
      saveGoalChange(id, () => ({
        support_mode: mode ?? 'asked',
        support_help: help ?? [],
        next_check_at: null,
      })),
      mode === 'briefings'
        ? 'Saved. To get them, turn on proactive updates in My Profile.'
        : 'Saved.',
    ],
    checkin: ({ id }, data) => [
      saveGoalChange(id, () => ({
        support_mode: 'scheduled',
        support_help: data.help ?? [],
        next_check_at: data.next_check_at ?? null,
        check_every_days: Number(data.every_days),
        quiet_start: Number(data.quiet_start),
        quiet_end: Number(data.quiet_end),
        check_bell: Boolean(data.bell),
        check_email: Boolean(data.email),
      })),
      'Saved.',
    ],
    // Starts from the upcoming check-in, not from the stored one, which may have passed. For a
    // check-in on day 1 that repeats every 7 days, the upcoming one on day 10 is day 15, so
    // skipping it gives day 22.
    skip: ({ id }) => [
      saveGoalChange(id, (goal) => ({
        next_check_at: new Date(
          Date.parse(getNextCheckInTime(goal) ?? '') + goal.check_every_days * 86_400_000,
        ).toISOString(),
      })),
      'Next check-in skipped.',
    ],
  }

  // Each goal has at most one reminder, found by a key made from the goal ID. Pausing, completing
  // or deleting a goal removes it, and undoing that brings it back, because this runs after every
  // action.
  const saveOrDeleteCheckInReminder = (goal: StoredGoal) => {
    const { saveReminder, deleteReminder } = world.use(reminders)
    const { id, title, status, next_check_at, check_every_days, check_bell, check_email } = goal
    if (status !== 'active' || !next_check_at) return deleteReminder(`goal ${id}`)
    // Without email, the delivery is “internal”. With email, it’s “both” if the bell is on, or
    // else “email”. The callback ends the schedule: it sets the goal back to “asked” without a
    // check-in time.
    saveReminder(
      {
        recordKey: `goal ${id}`,
        message: `Time to look at your goal “${title}”`,
        start: formatLocalIsoDateTime(new Date(next_check_at)),
        frequency: 'days',
        interval: check_every_days,
        delivery_type: !check_email ? 'internal' : check_bell ? 'both' : 'email',
      },
      () => saveGoalChange(id, () => ({ support_mode: 'asked', next_check_at: null })),
    )
  }

  function runGoalAction(action: string, goal: StoredGoal, data: Data): [StoredGoal, string] {
    const work = ACTIONS[action]
    if (!work) throw refuse(422, 'Goals don’t support this action.')
    const [saved, message] = work(goal, data)
    saveOrDeleteCheckInReminder(saved)
    return [saved, message]
  }
  world.on('POST /api/goals/actions', ({ json }) => {
    const { action = '', data = {} } = json<{ action: string; data: Data }>()
    if (action === 'create')
      return { goal: table.toResponse(table.add(pickGoalFields(data))), message: 'Goal created.' }
    // The revision is only part of this lookup. Code that calls the returned `runGoalAction`
    // passes a goal that it has already loaded.
    const [goal, message] = runGoalAction(
      action,
      table.getAtRevision(data.goal_id, data.revision),
      data,
    )
    return { goal: table.toResponse(goal), message }
  })
  return runGoalAction
}

/**
 * The `Data` type and `pickGoalFields` both use this list, so a name added here can be set by
 * “create” and “update” at once.
 */
const GOAL_FIELDS = [
  'title',
  'outcome',
  'target_date',
  'tracking_type',
  'text_target',
  'metric_unit',
  'metric_start',
  'metric_target',
] as const

/**
 * Copies a field if it’s present, even if it’s empty or null, so that “update” can clear it.
 * Absent fields keep their stored value. Other names are dropped: a title and a status sent to
 * “update” only change the title.
 */
const pickGoalFields = (data: Data): Partial<StoredGoal> =>
  Object.fromEntries(GOAL_FIELDS.flatMap((name) => (name in data ? [[name, data[name]]] : [])))
