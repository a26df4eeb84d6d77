/*
 * Registers the endpoints that list what a goal can be linked to and that turn a goal into a plan
 * or daily tasks. Creation takes two requests: the first appends queued outputs to the goal and
 * returns their ids, and the second runs a single output, creates the plan or task and stores its
 * id on the goal. The `status` of an output carries the state between the two, moving from
 * `queued` to `delivered`.
 */
import { refuse, type World } from '../../world/world.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import plans from '../plans/plans.ts'
import reminders from '../reminders/reminders.ts'
import goals, { BLANK_OUTPUT, type StoredOutput } from './goals.ts'

/**
 * Endpoints for linking goals to other work, and for creating plans and tasks that support a goal.
 */
export default function goalsLinks(world: World) {
  const table = world.use(goals)
  const planTable = world.use(plans)
  const tasks = world.use(dailyTasks)

  world.on('GET /api/goals/choices', ({ query }) => {
    // A missing `plan_id` becomes 0, since `Number(null)` is 0. Only `plan_logs` and
    // `goals_for_plan` use it.
    const planId = Number(query.get('plan_id'))
    const items = {
      plan: () => planTable.all().map(({ id, name }) => ({ id, title: name })),
      daily_task: () =>
        tasks
          .all()
          .filter(({ completed_at }) => !completed_at)
          .map(({ id, title }) => ({ id, title })),
      reminder: () =>
        world
          .use(reminders)
          .table.all()
          .filter(({ delivered_at }) => !delivered_at)
          .map(({ id, message }) => ({ id, title: message })),
      plan_logs: () =>
        planTable
          .getEntries(planId)
          .filter(({ role }) => role === 'log')
          .map(({ uuid, title }) => ({
            id: uuid,
            title,
            entry_count: planTable.getEntries(planId).filter(({ parent_id }) => parent_id === uuid)
              .length,
          })),
      goals_for_plan: () =>
        table.all().flatMap(({ id, title, status, outputs }) => {
          const link = outputs.find((it) => it.kind === 'plan' && it.resource_id === planId)
          return link && status !== 'deleted'
            ? [{ id, title, relationship: link.relationship }]
            : []
        }),
    }[query.get('kind') ?? '']
    if (!items) throw refuse(422, 'This can’t be linked to a goal.')
    return { items: items() }
  })
  world.on('GET /api/goals/sources', () => ({ sources: SOURCES }))

  world.on('POST /api/goals/:id/outputs', ({ params, json }) => {
    const {
      revision,
      plan,
      steps = [],
    } = json<{ revision: number; plan: boolean; steps: number[] }>()
    const goal = table.getAtRevision(params.id, revision)
    // `input` is spread last, so what the caller passes wins over both the defaults and the blank
    // output.
    const createGoalOutput = (input: Partial<StoredOutput>): StoredOutput => ({
      ...BLANK_OUTPUT,
      id: world.nextId(),
      status: 'queued',
      relationship: 'Supporting work',
      ...input,
    })
    // The plan comes first, then the steps in the goal's order, not the request's. For a goal with
    // steps 1, 2 and 3, `[3, 1, 1]` makes one output for 1 and one for 3. Ids that the goal
    // doesn't have are ignored.
    const made = [
      ...(plan ? [createGoalOutput({ kind: 'plan', title: goal.title })] : []),
      ...goal.steps
        .filter(({ id }) => steps.map(Number).includes(id))
        .map(({ id, title }) => createGoalOutput({ kind: 'daily_task', title, step_id: id })),
    ]
    table.change(goal.id, { outputs: [...goal.outputs, ...made] })
    return { output_ids: made.map(({ id }) => id) }
  })
  world.on('POST /api/goals/:id/outputs/:output/run', ({ params }) => {
    const goal = table.get(params.id)
    const output = goal.outputs.find(({ id }) => id === Number(params.output))
    if (!output) throw refuse(404, 'This link no longer exists.')
    // Don't create the plan or task again if an earlier request has already done so, and only its
    // response was lost.
    if (output.status === 'delivered') return
    // The plan or task has to be created before the goal is changed, because the goal stores its
    // id.
    const { id } =
      output.kind === 'plan'
        ? planTable.createPlan({
            name: goal.title,
            plan_type: 'project',
            full_text:
              [goal.outcome, ...goal.steps.map(({ title }) => title)].filter(Boolean).join('\n') ||
              goal.title,
          })
        : tasks.add({ title: output.title })
    // Comparing with `===` works because `output` was found in this same `goal.outputs`. The step
    // with a matching id also gets the task's id, which marks it as already turned into a task.
    table.change(goal.id, {
      outputs: goal.outputs.map((it) =>
        it === output ? { ...it, status: 'delivered' as const, resource_id: id } : it,
      ),
      steps: goal.steps.map((step) =>
        step.id === output.step_id ? { ...step, task_id: id } : step,
      ),
    })
  })
}

/**
 * The first call fixes what the sources of a family share, and the second describes one source.
 * The family prefix keeps equal short names apart: `search` becomes `email.search` for one family
 * and `web_research.search` for another.
 */
const createSourceFactory =
  (group: string, family: string, family_label: string, purpose: string) =>
  (intent: string, label: string, description: string) => ({
    group,
    family,
    family_label,
    purpose,
    intent: `${family}.${intent}`,
    label,
    description,
  })

const email = createSourceFactory(
  'Communication',
  'email',
  'Email',
  'Reads email in your connected mailboxes.',
)
const leads = createSourceFactory(
  'Sales',
  'leads',
  'Lead Tracker',
  'Tracks every lead and its status.',
)
const web = createSourceFactory('Research', 'web_research', 'Web research', 'Searches the web.')

const SOURCES = [
  email('search', 'Find related mail', 'Finds messages related to the goal.'),
  email('summary', 'Summarize a conversation', 'Lists what was agreed in a conversation.'),
  leads('list', 'Review open leads', 'Lists leads that are still open.'),
  leads('won', 'Count won leads', 'Counts leads that became customers.'),
  web('search', 'Research a question', 'Reads a few pages and summarizes them.'),
]
