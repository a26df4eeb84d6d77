import { UiIcon } from '../../kit/icons/index.ts'
import { isTaskDone, type DailyTask } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

interface CheckButtonProps {
  task: DailyTask
  panel: DailyTasksState
  className?: string
  disabled?: boolean
}

export function TaskDoneButton({ task, panel, className = '', disabled }: CheckButtonProps) {
  const done = isTaskDone(task)
  return (
    <button
      type="button"
      className={`qv-daily-task-check ${className}`.trim()}
      aria-pressed={done}
      aria-busy={panel.action.isBusy(`toggle ${task.id}`)}
      aria-label={`${done ? 'Mark incomplete' : 'Complete'}: ${task.title}`}
      disabled={disabled}
      onClick={() => panel.toggle(task)}
    >
      <UiIcon name="check" />
    </button>
  )
}
