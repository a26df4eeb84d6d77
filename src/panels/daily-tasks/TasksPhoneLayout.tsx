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
  panel: DailyTasksState
}

export function TasksPhoneLayout({
  panel,
  onClose,
  inPanel = false,
}: PanelProps & PhoneTasksProps) {
  const { list, stats, tasks, isActing, newTask } = panel
  const isFormOpen = useStore(newTask.store, (state) => state.isFormOpen)
  const body = useRef<HTMLDivElement>(null)
  const panelLevel = isFormOpen ? 'adding' : ''
  const newRecord = useScrollToNewRecord(body, panelLevel)
  return (
    <ProductivityFrame
      icon={<CircleCheck />}
      title="Daily Tasks"
      subtitle={list.data ? `${stats.pending} pending · ${stats.completed} done` : ''}
      inPanel={inPanel}
      onClose={onClose}
      subheader={<ErrorNotices loadState={list} actionRunner={panel.action} />}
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
          onClick={() => void panel.action.run('refresh', list.reload)}
          data-qv-panel-control="refresh"
          data-qv-shape-preserve=""
        />
      </div>
      <AnimatedCollapse open={isFormOpen} keepMounted>
        <NewTaskPhoneForm panel={panel} />
      </AnimatedCollapse>
      <ProductivitySection title="Help & list options">
        <p className="qv-productivity-meta">
          {useTodayLabel()}. Check a task to complete it. Open Task options to edit, change priority
          or move it within its group.
        </p>
        {stats.completed > 0 && <ClearCompleted panel={panel} />}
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
                    <PhoneTaskCard task={task} group={group} panel={panel} />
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

function NewTaskPhoneForm({ panel }: PhoneTasksProps) {
  const { form, priority } = useNewTaskForm(panel)
  const isOpen = useStore(panel.newTask.store, ({ isFormOpen }) => isFormOpen)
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
        <Button onClick={panel.newTask.closeForm}>Close form</Button>
      </div>
    </form>
  )
}

const ClearCompleted = ({ panel }: PhoneTasksProps) => (
  <InlineConfirmation
    question="Delete all completed tasks?"
    confirmLabel="Delete completed"
    cancelLabel="Keep tasks"
    disabled={panel.isActing}
    onConfirm={panel.clearCompleted}
    trigger={(props) => (
      <Button {...props} disabled={panel.isActing}>
        Clear completed
      </Button>
    )}
  />
)
