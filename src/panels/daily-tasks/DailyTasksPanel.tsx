import { CircleCheck } from 'lucide-react'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  ListStates,
  Notice,
  PanelFrame,
  ToolHint,
  ToolWelcome,
} from '../../kit/ui/index.ts'
import { formatDate } from '../../lib/time.ts'
import { HINT, WELCOME } from './intro.ts'
import { NewTaskForm } from './NewTaskForm.tsx'
import { PriorityTaskGroup } from './PriorityTaskGroup.tsx'
import { PRIORITIES } from './tasks.ts'
import { useDailyTasks } from './useDailyTasks.ts'
import './daily-tasks.css'

/** The user's own list for the day. The assistant reads and writes it too. */
export default function DailyTasksPanel({ isOpen, onClose, inPanel = false }: PanelProps) {
  const panel = useDailyTasks(isOpen)
  const { list, action, tasks, stats } = panel

  return (
    <PanelFrame
      icon={<CircleCheck />}
      title="Daily Tasks"
      note={today()}
      noteLabel="Panel information"
      actions={<ToolHint {...HINT} />}
      isOpen={isOpen}
      inPanel={inPanel}
      onClose={onClose}
      footer={`Use the pencil to edit · Drag to reorder · Click priority to change · Tell Quorvin "rename my task X to Y"`}
    >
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
      {action.error && <Notice tone="error">{action.error}</Notice>}
      <ListStates
        count={list.data && tasks.length}
        error={list.error}
        onRetry={list.reload}
        retrying={list.refreshing}
        empty={<ToolWelcome icon={<CircleCheck />} {...WELCOME} />}
      >
        {PRIORITIES.map((priority) => (
          <PriorityTaskGroup key={priority.value} priority={priority} panel={panel} />
        ))}
      </ListStates>
    </PanelFrame>
  )
}

const today = () => formatDate(new Date(), { weekday: 'long', month: 'long', day: 'numeric' })
