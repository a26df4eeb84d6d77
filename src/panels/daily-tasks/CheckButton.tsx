import { UiIcon } from '../../kit/icons/index.ts'
import { isDone, type DailyTask } from './tasks.ts'

interface CheckButtonProps {
  task: DailyTask
  className?: string
  disabled?: boolean
  onToggle: (task: DailyTask) => unknown
}

export function CheckButton({ task, className = '', disabled, onToggle }: CheckButtonProps) {
  const done = isDone(task)
  return (
    <button
      type="button"
      className={`qv-daily-task-check ${className}`.trim()}
      aria-pressed={done}
      aria-label={`${done ? 'Mark incomplete' : 'Complete'}: ${task.title}`}
      disabled={disabled}
      onClick={() => onToggle(task)}
    >
      <UiIcon name="check" />
    </button>
  )
}
