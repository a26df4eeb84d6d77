import { CircleCheck } from 'lucide-react'
import { useRef } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  ConfirmInPlace,
  Failures,
  IconButton,
  LongList,
  ProductivityFrame,
  ProductivitySection,
  SelectField,
  TextField,
  useNewRecord,
} from '../../kit/ui/index.ts'
import { PhoneTaskCard } from './PhoneTaskCard.tsx'
import { MAX_TITLE_LENGTH, NAMED_PRIORITIES, PRIORITIES, tasksOf } from './tasks.ts'
import { useToday, useTyped, type DailyTasksState } from './useDailyTasks.ts'

interface PhoneTasksProps {
  panel: DailyTasksState
}

export function PhoneTasks({ panel, onClose, inPanel = false }: PanelProps & PhoneTasksProps) {
  const { list, stats, tasks, isActing } = panel
  const isAdding = useStore(panel.typed, (typed) => typed.isAdding)
  const body = useRef<HTMLDivElement>(null)
  const newRecord = useNewRecord(body, isAdding ? 'adding' : '')
  return (
    <ProductivityFrame
      icon={<CircleCheck />}
      title="Daily Tasks"
      subtitle={list.data ? `${stats.pending} pending · ${stats.completed} done` : ''}
      inPanel={inPanel}
      onClose={onClose}
      top={<Failures load={list} action={panel.action} />}
      body={body}
    >
      <div className="qv-productivity-toolbar" data-qv-panel-controls="">
        <Button
          tone="primary"
          icon="add"
          aria-label="New task"
          title="New task"
          aria-expanded={isAdding}
          aria-controls="qv-task-create"
          onClick={() => {
            if (!isAdding) newRecord.begin()
            panel.typed.setState({ isAdding: !isAdding })
          }}
        >
          <span className="qv-new-label">New task</span>
        </Button>
        <IconButton
          icon="refresh"
          label="Refresh"
          busy={list.refreshing}
          disabled={isActing && !list.refreshing}
          onClick={() => void panel.action.run('refresh', list.reload)}
          data-qv-panel-control="refresh"
          data-qv-shape-preserve=""
        />
      </div>
      <AnimatedCollapse open={isAdding}>
        <NewTask panel={panel} />
      </AnimatedCollapse>
      <ProductivitySection title="Help & list options">
        <p className="qv-productivity-meta">
          {useToday()}. Check a task to complete it. Open Task options to edit, change priority or
          move it within its group.
        </p>
        {stats.completed > 0 && <ClearCompleted panel={panel} />}
      </ProductivitySection>
      {list.loading && <p role="status">Loading tasks…</p>}
      {PRIORITIES.map(({ value, name }) => {
        const group = tasksOf(value, tasks)
        if (group.length === 0) return null
        return (
          <ProductivitySection
            key={value}
            title={`${name} priority · ${group.length}`}
            initiallyOpen
          >
            <LongList className="qv-daily-task-cards">
              {group.map((task) => (
                <li key={task.id}>
                  <PhoneTaskCard task={task} group={group} panel={panel} />
                </li>
              ))}
            </LongList>
          </ProductivitySection>
        )
      })}
      {list.data && tasks.length === 0 && (
        <p className="qv-productivity-empty">No tasks to show. Add a task to get started.</p>
      )}
    </ProductivityFrame>
  )
}

function NewTask({ panel }: PhoneTasksProps) {
  const { typed, addTask, action } = panel
  const { newTask } = useTyped(panel)
  const isSaving = action.isBusy('add')
  return (
    <form
      id="qv-task-create"
      className="qv-productivity-form"
      onSubmit={(event) => {
        event.preventDefault()
        void addTask()
      }}
    >
      <h3>New task</h3>
      <TextField
        label="Task"
        placeholder="What needs doing?"
        field="newTaskTitle"
        maxLength={MAX_TITLE_LENGTH}
        autoFocus
        value={newTask.title}
        onChange={(title) => typed.setState({ newTask: { ...newTask, title } })}
      />
      <SelectField
        label="Priority"
        field="newTaskPriority"
        options={NAMED_PRIORITIES}
        value={newTask.priority}
        onChange={(priority) => typed.setState({ newTask: { ...newTask, priority } })}
      />
      <div className="qv-productivity-actions">
        <Button type="submit" tone="primary" busy={isSaving} disabled={!newTask.title.trim()}>
          {isSaving ? 'Adding…' : 'Add task'}
        </Button>
        <Button onClick={() => typed.setState({ isAdding: false })}>Close form</Button>
      </div>
    </form>
  )
}

const ClearCompleted = ({ panel }: PhoneTasksProps) => (
  <ConfirmInPlace
    question="Delete all completed tasks?"
    confirm="Delete completed"
    keep="Keep tasks"
    disabled={panel.isActing}
    onConfirm={panel.clearCompleted}
    trigger={(props) => (
      <Button {...props} disabled={panel.isActing}>
        Clear completed
      </Button>
    )}
  />
)
