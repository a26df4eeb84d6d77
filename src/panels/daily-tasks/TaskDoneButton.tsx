import { UiIcon } from '../../kit/icons/index.ts'
import { isTaskDone, type DailyTask } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

interface TaskDoneButtonProps {
  task: DailyTask
  dailyTasks: DailyTasksState
  className?: string
  disabled?: boolean
}

export function TaskDoneButton({
  task,
  dailyTasks,
  className = '',
  disabled,
}: TaskDoneButtonProps) {
  const done = isTaskDone(task)
  return (
    <button
      type="button"
      className={`qv-daily-task-check ${className}`.trim()}
      aria-pressed={done}
      aria-busy={dailyTasks.action.isBusy(`toggle ${task.id}`)}
      aria-label={`${done ? 'Mark incomplete' : 'Complete'}: ${task.title}`}
      disabled={disabled}
      onClick={() => dailyTasks.toggle(task)}
    >
      <UiIcon name="check" />
    </button>
  )
}
