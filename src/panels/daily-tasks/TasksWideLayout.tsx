import { CircleCheck } from 'lucide-react'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  ErrorNotices,
  ListOrStatus,
  PanelFrame,
  Toolbar,
  ToolHint,
  ToolWelcome,
} from '../../kit/ui/index.ts'
import { HINT, WELCOME } from './intro.ts'
import { NewTaskForm } from './NewTaskForm.tsx'
import { PriorityTaskGroup } from './PriorityTaskGroup.tsx'
import { PRIORITIES } from './tasks.ts'
import { useTodayLabel, type DailyTasksState } from './useDailyTasks.ts'

export function TasksWideLayout({
  dailyTasks,
  ...props
}: PanelProps & { dailyTasks: DailyTasksState }) {
  const { list, actionOrLoadError, stats, tasks } = dailyTasks
  const isLoadingOrLoaded = list.data !== undefined || !list.error
  return (
    <PanelFrame
      {...props}
      icon={<CircleCheck />}
      title="Daily Tasks"
      note={useTodayLabel()}
      noteLabel="Panel information"
      className="qv-daily-tasks"
      subheader={
        <>
          <Toolbar className="qv-daily-tasks-stats">
            <ToolHint content={HINT} />
            {list.data && (
              <>
                <span>
                  <strong>{stats.pending}</strong> pending
                </span>
                <span>
                  <strong>{stats.completed}</strong> done
                </span>
              </>
            )}
            {stats.completed > 0 && (
              <Button
                tone="quiet"
                size="small"
                busy={dailyTasks.action.isBusy('clear')}
                onClick={dailyTasks.clearCompleted}
              >
                Clear completed
              </Button>
            )}
          </Toolbar>
          <NewTaskForm dailyTasks={dailyTasks} />
          <ErrorNotices loadState={list} actionRunner={dailyTasks.action} />
        </>
      }
      footer={
        <>
          Use the pencil to edit · <span className="qv-daily-tasks-drag">Drag to reorder · </span>
          Click priority to change · Tell Quorvin "rename my task X to Y"
        </>
      }
    >
      {isLoadingOrLoaded && (
        <ListOrStatus
          count={list.data && tasks.length}
          // Below an error, a short text replaces the welcome.
          empty={actionOrLoadError ? EMPTY_LIST_MESSAGE : <ToolWelcome content={WELCOME} />}
        >
          {PRIORITIES.map((priority) => (
            <PriorityTaskGroup key={priority.value} priority={priority} dailyTasks={dailyTasks} />
          ))}
        </ListOrStatus>
      )}
    </PanelFrame>
  )
}

const EMPTY_LIST_MESSAGE = { title: 'No tasks yet', text: 'Add a task above to get started' }
