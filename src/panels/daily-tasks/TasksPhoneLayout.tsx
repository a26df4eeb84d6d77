import { CircleCheck } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  AddFormSubmitButton,
  Button,
  InlineConfirmation,
  ErrorNotices,
  IconButton,
  VirtualList,
  ProductivityFrame,
  ProductivitySection,
  ActionError,
  SelectField,
  TextField,
  isTextField,
  useScrollToNewRecord,
} from '../../kit/ui/index.ts'
import { PhoneTaskCard } from './PhoneTaskCard.tsx'
import { MAX_TITLE_LENGTH, NAMED_PRIORITIES, PRIORITIES, getTasksWithPriority } from './tasks.ts'
import { useTodayLabel, type DailyTasksState } from './useDailyTasks.ts'
import { useNewTaskForm } from './useNewTaskForm.ts'

interface PhoneTasksProps {
  dailyTasks: DailyTasksState
}

export function TasksPhoneLayout({
  dailyTasks,
  onClose,
  inPanel = false,
}: PanelProps & PhoneTasksProps) {
  const { list, stats, tasks, isActing, newTask } = dailyTasks
  const isFormOpen = useStore(newTask.store, (state) => state.isFormOpen)
  const body = useRef<HTMLDivElement>(null)
  const panelLevel = isFormOpen ? 'adding' : ''
  const newRecord = useScrollToNewRecord(body, panelLevel)
  const today = useTodayLabel()
  return (
    <ProductivityFrame
      icon={<CircleCheck />}
      title="Daily Tasks"
      subtitle={list.data ? `${stats.pending} pending · ${stats.completed} done` : ''}
      inPanel={inPanel}
      onClose={onClose}
      subheader={<ErrorNotices loadState={list} actionRunner={dailyTasks.action} />}
      body={body}
    >
      <div className="qv-productivity-toolbar" data-qv-panel-controls="">
        <Button
          tone="primary"
          icon="add"
          aria-label="New task"
          title="New task"
          aria-expanded={isFormOpen}
          aria-controls="qv-task-create"
          onClick={() => {
            if (isFormOpen) return newTask.closeForm()
            newRecord.rememberExistingRecords()
            newTask.openForm()
          }}
        >
          <span className="qv-new-label">New task</span>
        </Button>
        <IconButton
          icon="refresh"
          label="Refresh"
          busy={list.refreshing}
          disabled={isActing && !list.refreshing}
          onClick={() => void dailyTasks.action.run('refresh', list.reload)}
          data-qv-panel-control="refresh"
          data-qv-shape-preserve=""
        />
      </div>
      <AnimatedCollapse open={isFormOpen} keepMounted>
        <NewTaskPhoneForm dailyTasks={dailyTasks} />
      </AnimatedCollapse>
      <ProductivitySection title="Help & list options">
        <p className="qv-productivity-meta">
          {today}. Check a task to complete it. Open Task options to edit, change priority or move
          it within its group.
        </p>
        {stats.completed > 0 && <ClearCompleted dailyTasks={dailyTasks} />}
      </ProductivitySection>
      {list.loading && <p role="status">Loading tasks…</p>}
      {PRIORITIES.map(({ value, name }) => {
        const group = getTasksWithPriority(value, tasks)
        if (group.length === 0) return null
        return (
          <div key={value} data-qv-group="">
            <ProductivitySection title={`${name} priority · ${group.length}`} initiallyOpen>
              <VirtualList className="qv-daily-task-cards">
                {group.map((task) => (
                  <li key={task.id} data-qv-record={`task ${task.id}`}>
                    <PhoneTaskCard task={task} group={group} dailyTasks={dailyTasks} />
                  </li>
                ))}
              </VirtualList>
            </ProductivitySection>
          </div>
        )
      })}
      {list.data && tasks.length === 0 && (
        <p className="qv-productivity-empty">No tasks to show. Add a task to get started.</p>
      )}
    </ProductivityFrame>
  )
}

function NewTaskPhoneForm({ dailyTasks }: PhoneTasksProps) {
  const { form, priority } = useNewTaskForm(dailyTasks)
  const isOpen = useStore(dailyTasks.newTask.store, ({ isFormOpen }) => isFormOpen)
  const title = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // Focus the title field when the form opens. The form also opens when adding a task has failed,
    // so don't take the focus if the user is typing somewhere else.
    if (isOpen && !isTextField(document.activeElement)) title.current?.focus()
  }, [isOpen])
  return (
    <form id="qv-task-create" className="qv-productivity-form" onSubmit={form.submit}>
      <h3>New task</h3>
      <TextField
        label="Task"
        placeholder="What needs doing?"
        maxLength={MAX_TITLE_LENGTH}
        ref={title}
        {...form.field('title')}
        assistantFieldName="newTaskTitle"
      />
      <SelectField
        label="Priority"
        assistantFieldName="newTaskPriority"
        options={NAMED_PRIORITIES}
        {...priority}
      />
      <ActionError>{form.error}</ActionError>
      <div className="qv-productivity-actions">
        <AddFormSubmitButton form={form}>Add task</AddFormSubmitButton>
        <Button onClick={dailyTasks.newTask.closeForm}>Close form</Button>
      </div>
    </form>
  )
}

const ClearCompleted = ({ dailyTasks }: PhoneTasksProps) => (
  <InlineConfirmation
    question="Delete all completed tasks?"
    confirmLabel="Delete completed"
    cancelLabel="Keep tasks"
    disabled={dailyTasks.isActing}
    onConfirm={dailyTasks.clearCompleted}
    trigger={(props) => (
      <Button {...props} disabled={dailyTasks.isActing}>
        Clear completed
      </Button>
    )}
  />
)
