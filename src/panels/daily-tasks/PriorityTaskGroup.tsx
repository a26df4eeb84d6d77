import { VirtualList, useDragToReorder } from '../../kit/ui/index.ts'
import { TaskRow } from './TaskRow.tsx'
import { getTasksWithPriority, type DailyTask, type PRIORITIES } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

interface PriorityTaskGroupProps {
  priority: (typeof PRIORITIES)[number]
  dailyTasks: DailyTasksState
}

/** Lists the tasks of one priority. The user can change their order by dragging or with buttons. */
export function PriorityTaskGroup({ priority, dailyTasks }: PriorityTaskGroupProps) {
  const tasks = getTasksWithPriority(priority.value, dailyTasks.tasks)
  const moveTaskToIndex = (task: DailyTask, index: number) =>
    void dailyTasks.move(task, tasks, index)
  const drag = useDragToReorder(tasks, moveTaskToIndex)
  const heading = `${priority.name} Priority`
  if (tasks.length === 0) return null

  return (
    <section
      className="qv-daily-tasks-group"
      data-qv-group=""
      data-priority={priority.value}
      aria-label={heading}
    >
      <h3>{heading}</h3>
      <VirtualList>
        {tasks.map((task, index) => (
          <TaskRow
            key={task.id}
            task={task}
            dailyTasks={dailyTasks}
            drag={drag(task)}
            onMoveUp={index > 0 ? () => moveTaskToIndex(task, index - 1) : undefined}
            onMoveDown={
              index < tasks.length - 1 ? () => moveTaskToIndex(task, index + 1) : undefined
            }
          />
        ))}
      </VirtualList>
    </section>
  )
}
