import { AddFormSubmitButton, ActionError, Select, TextField } from '../../kit/ui/index.ts'
import { MAX_TITLE_LENGTH, PRIORITIES } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'
import { useNewTaskForm } from './useNewTaskForm.ts'

export function NewTaskForm({ dailyTasks }: { dailyTasks: DailyTasksState }) {
  const { form, priority } = useNewTaskForm(dailyTasks)
  return (
    <>
      <form className="qv-daily-tasks-new" onSubmit={form.submit}>
        <TextField
          label="New task"
          hideLabel
          placeholder="Add a task..."
          maxLength={MAX_TITLE_LENGTH}
          {...form.field('title')}
          assistantFieldName="newTaskTitle"
        />
        <Select
          aria-label="Priority"
          assistantFieldName="newTaskPriority"
          options={PRIORITIES}
          {...priority}
        />
        <AddFormSubmitButton form={form} icon="add" aria-label="Add task" title="Add task" />
      </form>
      <ActionError>{form.error}</ActionError>
    </>
  )
}
