import { useClock } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { formatDate } from '../../lib/time.ts'
import { isProjectOverdue, type ListedProject } from './projects.ts'
import './due-date.css'

interface DueDateProps {
  project: ListedProject
  /** Text in front of the date, such as "Due ". Not displayed if the project has no due date. */
  prefix?: string
  /** Text next to the warning icon if the project is overdue. */
  overdueText?: string
}

/** The due date of a project, with a warning icon if it has passed. */
export function ProjectDueDate({ project, prefix = '', overdueText = '' }: DueDateProps) {
  const due = formatDate(project.due_date)
  const isLate = useClock(60_000, (now) => isProjectOverdue(project, new Date(now)))
  if (!due) return null
  return (
    <span className="qv-project-due" data-tone={isLate ? 'error' : undefined}>
      {prefix}
      {due}
      {isLate && (
        <>
          {' '}
          <span role="img" aria-label="overdue">
            <UiIcon name="warning" className="qv-text-icon" />
          </span>
          {overdueText && ` ${overdueText}`}
        </>
      )}
    </span>
  )
}
