import { Button, Select, TextField } from '../../kit/ui/index.ts'
import { MAX_TITLE_LENGTH, PRIORITIES } from './tasks.ts'
import { useTyped, type DailyTasksState } from './useDailyTasks.ts'

export function NewTaskForm({ panel }: { panel: DailyTasksState }) {
  const { typed, addTask, action } = panel
  const { newTask } = useTyped(panel)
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
        maxLength={MAX_TITLE_LENGTH}
        field="newTaskTitle"
        value={newTask.title}
        onChange={(title) => typed.setState({ newTask: { ...newTask, title } })}
      />
      <Select
        aria-label="Priority"
        field="newTaskPriority"
        options={PRIORITIES}
        value={newTask.priority}
        onChange={(priority) => typed.setState({ newTask: { ...newTask, priority } })}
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
