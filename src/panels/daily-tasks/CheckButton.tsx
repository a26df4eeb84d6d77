import { UiIcon } from '../../kit/icons/index.ts'
import type { DailyTask } from './tasks.ts'

interface CheckButtonProps {
  task: DailyTask
  className?: string
  disabled?: boolean
  onToggle: (task: DailyTask) => unknown
}

export function CheckButton({ task, className = '', disabled, onToggle }: CheckButtonProps) {
  const isDone = Boolean(task.completed_at)
  return (
    <button
      type="button"
      className={`qv-daily-task-check ${className}`.trim()}
      aria-pressed={isDone}
      aria-label={`${isDone ? 'Mark incomplete' : 'Complete'}: ${task.title}`}
      disabled={disabled}
      onClick={() => onToggle(task)}
    >
      <UiIcon name="check" />
    </button>
  )
}
