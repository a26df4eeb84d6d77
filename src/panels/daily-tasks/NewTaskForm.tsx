import { Button, Select, TextField } from '../../kit/ui/index.ts'
import { PRIORITIES } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

export function NewTaskForm({ panel }: { panel: DailyTasksState }) {
  const { newTask, typeNewTask, addTask, action } = panel
  return (
    <form
      className="qv-daily-tasks-new"
      onSubmit={(event) => {
        event.preventDefault()
        void addTask()
      }}
    >
      <TextField
        label="New task"
        hideLabel
        placeholder="Add a task..."
        maxLength={255}
        field="newTaskTitle"
        value={newTask.title}
        onChange={(title) => typeNewTask({ ...newTask, title })}
      />
      <Select
        aria-label="Priority"
        field="newTaskPriority"
        options={PRIORITIES}
        value={newTask.priority}
        onChange={(priority) => typeNewTask({ ...newTask, priority })}
      />
      <Button
        type="submit"
        tone="primary"
        icon="add"
        aria-label="Add task"
        title="Add task"
        busy={action.isBusy('add')}
        disabled={!newTask.title.trim()}
      />
    </form>
  )
}
