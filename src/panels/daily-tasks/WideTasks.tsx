import { CircleCheck } from 'lucide-react'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  EmptyState,
  Notice,
  PanelFrame,
  Skeleton,
  ToolHint,
  ToolWelcome,
} from '../../kit/ui/index.ts'
import { NewTaskForm } from './NewTaskForm.tsx'
import { PriorityTaskGroup } from './PriorityTaskGroup.tsx'
import { PRIORITIES } from './tasks.ts'
import { today, type DailyTasksState } from './useDailyTasks.ts'

export function WideTasks({
  panel,
  isOpen,
  onClose,
  inPanel = false,
}: PanelProps & { panel: DailyTasksState }) {
  const { list, error, stats } = panel
  return (
    <PanelFrame
      icon={<CircleCheck />}
      title="Daily Tasks"
      note={today()}
      noteLabel="Panel information"
      isOpen={isOpen}
      inPanel={inPanel}
      onClose={onClose}
      className="qv-daily-tasks"
      top={
        <>
          <ToolHint tool="daily-tasks" />
          <div className="qv-daily-tasks-stats">
            <span>
              <strong>{stats.pending}</strong> pending
            </span>
            <span>
              <strong>{stats.completed}</strong> done
            </span>
            {stats.completed > 0 && (
              <Button tone="quiet" size="small" onClick={panel.clearCompleted}>
                Clear completed
              </Button>
            )}
          </div>
          <NewTaskForm panel={panel} />
          {error && (
            <Notice
              tone="error"
              onRetry={list.error ? () => void list.reload() : undefined}
              retrying={list.refreshing}
            >
              {error}
            </Notice>
          )}
        </>
      }
      footer={`Use the pencil to edit · Drag to reorder · Click priority to change · Tell Quorvin "rename my task X to Y"`}
    >
      <Tasks panel={panel} />
    </PanelFrame>
  )
}

function Tasks({ panel }: { panel: DailyTasksState }) {
  const { list, error, tasks } = panel
  if (list.loading) return <Skeleton />
  if (tasks.length > 0)
    return PRIORITIES.map((priority) => (
      <PriorityTaskGroup key={priority.value} priority={priority} panel={panel} />
    ))
  if (!error) return <ToolWelcome tool="daily_tasks" />
  return <EmptyState title="No tasks yet" text="Add a task above to get started" />
}
