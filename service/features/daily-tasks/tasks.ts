/*
 * Keeps the daily tasks in a table and offers them through HTTP routes and two dashboard sections.
 * The routes and the sections work on the same table that other features get from world.use, so
 * they share its validation, defaults and order. Position depends on priority first and then on
 * sort_order, which is set when a task is saved with a new priority or when the user reorders the
 * list.
 */
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import dashboard from '../home/dashboard.ts'

export interface DailyTask {
  id: number
  title: string
  priority: (typeof PRIORITIES)[number]
  /**
   * Null means that the task is open. There is no separate status field, so clearing this value
   * reopens the task.
   */
  completed_at: string | null
  /**
   * Position of the task in the list of tasks with the same priority. The lowest number is at the
   * top.
   */
  sort_order: number
  due_date: string | null
}

/**
 * Serves both as the list of accepted values and as the sort order, so moving an entry changes
 * which tasks come first.
 */
const PRIORITIES = ['high', 'medium', 'low'] as const

/**
 * The user's task list for today. Other features can add tasks with
 * `world.use(dailyTasks).add({ title })`.
 */
export default function dailyTasks(world: World): Table<DailyTask> {
  // One counter serves all priorities. The gaps this leaves within a group don't matter, because
  // only the relative order counts.
  let lastPlace = 0
  const tasks = world.table<DailyTask>({
    item: 'task',
    sample: SAMPLE,
    blank: { priority: 'medium', completed_at: null, due_date: null },
    // New tasks, and tasks whose priority has changed, go to the end of the tasks with the same
    // priority.
    save: (task, previous) =>
      task.priority === previous?.priority ? task : { ...task, sort_order: ++lastPlace },
    check: {
      title(title) {
        // Optional chaining covers a missing title, and trimming rejects one that consists only of
        // spaces.
        if (!title?.trim()) return 'Give the task a title.'
        return title.length > 255 && 'Keep the title under 256 characters.'
      },
      priority: (priority) =>
        !PRIORITIES.some((option) => option === priority) && 'Choose high, medium, or low.',
    },
    sort: compareTasksByPriorityAndOrder,
  })

  world.on('GET /api/daily-tasks', () => ({ tasks: tasks.all(), stats: getTaskStats(tasks.all()) }))
  world.on('POST /api/daily-tasks', ({ json }) => ({ success: true, task: tasks.add(json()) }))
  world.on('PATCH /api/daily-tasks/:id', ({ params, json }) => ({
    success: true,
    task: tasks.change(params.id, json()),
  }))
  world.on('DELETE /api/daily-tasks/:id', ({ params }) => tasks.remove(params.id))
  world.on('PATCH /api/daily-tasks/:id/toggle', ({ params }) => {
    const { id, completed_at } = tasks.get(params.id)
    const now = new Date().toISOString()
    return { success: true, task: tasks.change(id, { completed_at: completed_at ? null : now }) }
  })
  world.on('DELETE /api/daily-tasks/completed', () => {
    // The completed tasks are collected before the first removal, which also keeps their number
    // available for the response.
    const completedTasks = tasks.all().filter((task) => task.completed_at)
    for (const { id } of completedTasks) tasks.remove(id)
    return { success: true, deleted: completedTasks.length }
  })
  world.on('PUT /api/daily-tasks/reorder', ({ json }) => {
    const { order } = json<{ order: number[] }>()
    if (!order) throw refuse(422, 'Send the new order of the tasks.')
    const ordered = order.map(tasks.get)
    // Places start at 0: the order [5, 2] gives task 5 place 0 and task 2 place 1. The priority
    // stays the same, so the save function keeps these values instead of assigning new places.
    ordered.forEach(({ id }, index) => tasks.change(id, { sort_order: index }))
  })

  const { registerSection } = world.use(dashboard)
  const getOpenTasks = () => tasks.all().filter(({ completed_at }) => !completed_at)
  registerSection('tasks', () =>
    getOpenTasks().map(({ id, title, priority, due_date }) => ({
      id,
      title,
      priority,
      due_date: due_date ?? '',
    })),
  )
  registerSection('task_summary', () => {
    const today = dateFromNow(0)
    // Undated tasks count as due today, and later ones are left out. With one task overdue, one
    // due today, one undated and one due next week, open_due is 3, overdue is 1 and due_today is
    // 2.
    const due = getOpenTasks().filter(({ due_date }) => !due_date || due_date <= today)
    const overdue = due.filter(({ due_date }) => due_date && due_date < today).length
    return { open_due: due.length, due_today: due.length - overdue, overdue }
  })
  return tasks
}

/**
 * Tasks with the same priority give a difference of 0, which is falsy, so sort_order decides.
 */
const compareTasksByPriorityAndOrder = (a: DailyTask, b: DailyTask) =>
  PRIORITIES.indexOf(a.priority) - PRIORITIES.indexOf(b.priority) || a.sort_order - b.sort_order

function getTaskStats(tasksToCount: DailyTask[]) {
  const completed = tasksToCount.filter((task) => task.completed_at).length
  return { total: tasksToCount.length, completed, pending: tasksToCount.length - completed }
}

/**
 * The tests depend on these tasks: seven in total, two of them completed and the first two with
 * high priority.
 */
const SAMPLE: Partial<DailyTask>[] = [
  { title: 'Call Dana about the Harbor Street roof', priority: 'high' },
  { title: 'Send the insurance papers to Milton Bakery', priority: 'high' },
  { title: 'Order flashing and two pallets of shingles', priority: 'medium' },
  {
    title: 'Pick up the van from the garage',
    priority: 'medium',
    completed_at: dateTimeFromNow(0, '07:40'),
  },
  { title: 'Post the before and after pictures', priority: 'medium' },
  { title: 'Renew the ladder inspection', priority: 'low' },
  {
    title: 'Thank Priya for the referral',
    priority: 'low',
    completed_at: dateTimeFromNow(-1, '16:15'),
  },
]
