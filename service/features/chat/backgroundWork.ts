/*
 * Combines background tasks from three places into one list: research runs, running email reviews,
 * and the tasks kept here in a map. Research runs and reviews are converted to `Task` again on
 * each request, so their state stays with the features that own them. The prefix of a task’s id
 * shows where it came from, and cancelling uses it to pass the rest of the id to the right
 * feature.
 */
import type { Job } from '../../world/job.ts'
import { refuse, type World } from '../../world/world.ts'
import emailTriage, { type Review } from '../email/reviews.ts'
import conversations from './conversations.ts'
import webResearch from './webResearch.ts'

interface Task {
  id: string
  kind: string
  name: string
  thread_id: number
  /** What the task processes, such as "letters", and how many of them. */
  unit: string
  /**
   * Zero means that the size is unknown. The response then has neither a percentage nor a
   * remaining time.
   */
  total: number
  job: Pick<Job, 'startedAt' | 'state' | 'progress' | 'cancel'>
  /**
   * The expected duration of the whole task. Elapsed and remaining time are calculated from it and
   * the job’s progress, not from a clock.
   */
  seconds: number
  /** Whether the user has stopped the task, but it is still finishing its current step. */
  isStopping?: boolean
}

type Sample = Pick<Task, 'kind' | 'name' | 'unit' | 'total' | 'seconds'>

/** Endpoints for the list of all tasks that run in the background, including deep research. */
export default function backgroundWork(world: World) {
  const research = world.use(webResearch)
  const mail = world.use(emailTriage)
  const { getSampleThread, addMessage } = world.use(conversations)
  const tasks = new Map<string, Task>()
  // Research runs and reviews belong to other features and would come back on the next request, so
  // dismissing a task only hides its id.
  const dismissedIds = new Set<string>()

  const addBackgroundTask = (sample: Sample, thread_id: number, job: Task['job']) => {
    const id = `${sample.kind}:${world.nextId()}`
    tasks.set(id, { ...sample, id, thread_id, job })
  }
  // Running tasks come first. The sort is stable, so within each group the order stays research,
  // reviews, then tasks from the map.
  const getBackgroundTasks = (): Task[] =>
    [
      ...research.getRuns().map(buildTaskFromResearchRun),
      ...mail.getRunningReviews().map(emailReviewToTask),
      ...tasks.values(),
    ]
      .filter(({ id }) => !dismissedIds.has(id))
      .toSorted((a, b) => Number(isTaskRunning(b)) - Number(isTaskRunning(a)))
  // Searches the visible list, so a dismissed task gives a 404 as well.
  const getTask = (id: string): Task => {
    const task = getBackgroundTasks().find((other) => other.id === id)
    if (!task) throw refuse(404, 'This task no longer exists.')
    return task
  }
  // Research and reviews are cancelled by their own features, which expect the id without its
  // prefix: “research:7” becomes “7”.
  const cancelTask = (task: Task) => {
    if (task.kind === 'research') return research.cancel(task.id.slice('research:'.length), true)
    if (task.kind === 'email_review') return mail.cancel(task.id.slice('email_review:'.length))
    // This changes the object stored in the map, so later requests see it too. For two seconds the
    // task is shown as stopping, and after that its job’s own state is shown.
    task.isStopping = true
    task.job.cancel()
    world.job(2000, () => {
      task.isStopping = false
    })
  }

  // Needs the sample conversation with exactly this title. `getSampleThread` throws if it is
  // renamed or removed, and this feature then fails to start.
  const { id: thread } = getSampleThread('Open quotes this week')
  addBackgroundTask(INVOICES, thread, { ...DONE, startedAt: Date.now() - 3_600_000 })

  world.on('GET /api/background-work', () => ({ items: getBackgroundTasks().map(toTaskResponse) }))
  world.on('POST /api/background-work/:id/cancel', ({ params }) => {
    const task = getTask(params.id)
    if (!isTaskRunning(task)) throw refuse(409, 'This task has already ended.')
    cancelTask(task)
    // Looks the task up again, because research and review tasks are snapshots made before the
    // cancellation. If the task has left the list, the snapshot is returned.
    return { item: toTaskResponse(getBackgroundTasks().find(({ id }) => id === task.id) ?? task) }
  })
  world.on('POST /api/background-work/:id/dismiss', ({ params }) => {
    const task = getTask(params.id)
    if (isTaskRunning(task)) throw refuse(409, 'Stop this task first.')
    dismissedIds.add(task.id)
  })
  world.on('POST /api/background-work/cancel-all', () => {
    // The running tasks are collected before the first one is cancelled, so `requested` counts all
    // that were running at the start.
    const runningTasks = getBackgroundTasks().filter(isTaskRunning)
    runningTasks.forEach(cancelTask)
    const items = runningTasks.map(toTaskResponse)
    return { items, failed: [], unavailable: [], requested: runningTasks.length }
  })

  return {
    /**
     * Starts a sample task that pretends to read letters. At the end, it adds a message to the
     * conversation.
     */
    start(threadId: number) {
      // The number 24 repeats `LETTERS.total`, so change both together.
      const text = 'I’ve read all 24 letters. Two of them need an answer this week.'
      const postResultToChat = () => void addMessage(threadId, { role: 'assistant', message: text })
      addBackgroundTask(LETTERS, threadId, world.job(LETTERS.seconds * 1000, postResultToChat))
    },
  }
}

const isTaskRunning = ({ job }: Task) => job.state === 'running'

function toTaskResponse(task: Task) {
  const { id, kind, name, thread_id, unit, total, job, seconds, isStopping } = task
  // While a task is stopping, this hides the job’s own state, so the task can be neither cancelled
  // nor dismissed.
  const state = isStopping ? 'stopping' : job.state
  // For the letters at half progress, 0.5 × 90 gives 45 seconds elapsed and 45 remaining, with 12
  // of 24 letters done.
  const elapsed = Math.round(job.progress * seconds)
  return {
    id,
    kind,
    name,
    thread_id,
    state,
    stage: STAGES[state],
    percentage: total ? Math.round(job.progress * 100) : null,
    done: Math.round(job.progress * total),
    total,
    unit,
    elapsed_seconds: elapsed,
    eta: total && state === 'running' ? { seconds: seconds - elapsed } : null,
    health: 'ok',
    can_cancel: state === 'running',
    can_dismiss: state === 'completed' || state === 'cancelled',
  }
}

/**
 * A cancelled run without an `end` is still finishing, so it is shown as stopping. The total of 0
 * leaves out the percentage.
 */
const buildTaskFromResearchRun = (
  run: ReturnType<ReturnType<typeof webResearch>['getRuns']>[number],
): Task => ({
  id: `research:${run.job.id}`,
  kind: 'research',
  name: 'Deep research: Shingle prices this winter',
  thread_id: run.thread_id,
  unit: 'sources',
  total: 0,
  job: run.job,
  seconds: 14,
  isStopping: run.job.state === 'cancelled' && !run.end,
})

const emailReviewToTask = ({
  uuid,
  mailbox,
  scope_label,
  thread_id,
  items,
  job,
}: Review): Task => ({
  id: `email_review:${uuid}`,
  kind: 'email_review',
  name: `${mailbox.label}: ${scope_label}`,
  thread_id: thread_id ?? 0,
  unit: 'messages',
  total: items.length,
  job,
  seconds: 40,
})

/**
 * Needs a text for each state that `toTaskResponse` can produce, including “stopping”, which is
 * not a job state.
 */
const STAGES = {
  running: 'Reading and comparing…',
  stopping: 'Finishing the current step…',
  completed: 'Ready',
  cancelled: 'Stopped',
}

/**
 * Describes a finished job with no work behind it. Progress 1 makes the invoices show 31 of 31.
 */
const DONE = { state: 'completed', progress: 1, cancel() {} } as const

const INVOICES: Sample = {
  kind: 'documents',
  name: 'Last quarter’s supplier invoices',
  unit: 'invoices',
  total: 31,
  seconds: 154,
}

const LETTERS: Sample = {
  kind: 'documents',
  name: 'Letters from the insurance company about Harbor Street',
  unit: 'letters',
  total: 24,
  seconds: 90,
}
