import { useStore } from '../../kit/data/index.ts'
import {
  Button,
  SelectMenu,
  InlineConfirmation,
  ProductivityRowAction,
  ProductivitySection,
  TextField,
} from '../../kit/ui/index.ts'
import { TaskDoneButton } from './TaskDoneButton.tsx'
import { isTaskDone, MAX_TITLE_LENGTH, NAMED_PRIORITIES, type DailyTask } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

interface PhoneTaskCardProps {
  task: DailyTask
  /** All tasks with the same priority, in order. */
  group: DailyTask[]
  dailyTasks: DailyTasksState
}

export function PhoneTaskCard({ task, group, dailyTasks }: PhoneTaskCardProps) {
  const { renaming, isActing } = dailyTasks
  const isRenaming = renaming.task?.id === task.id
  const index = group.indexOf(task)
  const moveTaskTo = (newIndex: number) => void dailyTasks.move(task, group, newIndex)
  return (
    <article className="qv-productivity-card" aria-label={task.title}>
      <div className="qv-productivity-task-line">
        <TaskDoneButton
          task={task}
          dailyTasks={dailyTasks}
          className={`qv-productivity-check ${isTaskDone(task) ? '' : 'qv-productivity-primary'}`}
          disabled={isActing}
        />
        {isRenaming ? (
          <PhoneTaskTitleForm task={task} dailyTasks={dailyTasks} />
        ) : (
          <h3 className={isTaskDone(task) ? 'qv-productivity-done' : undefined}>{task.title}</h3>
        )}
      </div>
      <ProductivitySection title="Task options" initiallyOpen>
        <div className="qv-daily-task-options">
          <SelectMenu
            hideLabel
            label={`Priority for ${task.title}`}
            assistantFieldName="task.priority"
            options={NAMED_PRIORITIES}
            value={task.priority}
            disabled={isActing}
            onChange={(priority) => void dailyTasks.changePriority(task, priority)}
          />
          <ProductivityRowAction
            icon="edit"
            label="Edit task"
            disabled={isActing || isRenaming}
            onClick={() => renaming.start(task)}
          />
          <ProductivityRowAction
            icon="up"
            label="Move up"
            disabled={isActing || index === 0}
            onClick={() => moveTaskTo(index - 1)}
          />
          <ProductivityRowAction
            icon="down"
            label="Move down"
            disabled={isActing || index === group.length - 1}
            onClick={() => moveTaskTo(index + 1)}
          />
          <InlineConfirmation
            question="Delete this task?"
            confirmLabel="Confirm delete"
            hidesRow
            cancelLabel="Keep task"
            disabled={isActing}
            onConfirm={() => dailyTasks.remove(task)}
            trigger={(props) => (
              <ProductivityRowAction
                {...props}
                icon="delete"
                label="Delete task"
                disabled={isActing}
              />
            )}
          />
        </div>
      </ProductivitySection>
    </article>
  )
}

function PhoneTaskTitleForm({ task, dailyTasks }: Pick<PhoneTaskCardProps, 'task' | 'dailyTasks'>) {
  const { renaming } = dailyTasks
  const title = useStore(renaming.titleStore, (input) => input.title)
  const isSaving = dailyTasks.action.isBusy(`rename ${task.id}`)
  return (
    <form
      className="qv-productivity-form"
      onSubmit={(event) => {
        event.preventDefault()
        void renaming.save(task)
      }}
    >
      <TextField
        label="Task title"
        assistantFieldName="editingTaskTitle"
        maxLength={MAX_TITLE_LENGTH}
        autoFocus
        readOnly={isSaving}
        value={title}
        onChange={(next) => renaming.titleStore.setState({ title: next })}
      />
      <div className="qv-productivity-actions">
        <Button type="submit" tone="primary" disabled={dailyTasks.isActing || !title.trim()}>
          {isSaving ? 'Saving…' : 'Save'}
        </Button>
        <Button disabled={dailyTasks.isActing} onClick={renaming.cancel}>
          Cancel
        </Button>
      </div>
    </form>
  )
}
