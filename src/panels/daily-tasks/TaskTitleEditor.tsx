import type { KeyboardEvent } from 'react'
import { IconButton } from '../../kit/ui/index.ts'
import { joinLinesWithSpaces } from '../../lib/text.ts'
import { MAX_TITLE_LENGTH, type DailyTask } from './tasks.ts'
import { useTaskInput, type DailyTasksState } from './useDailyTasks.ts'

interface TaskTitleEditorProps {
  task: DailyTask
  panel: DailyTasksState
}

export function TaskTitleEditor({ task, panel }: TaskTitleEditorProps) {
  const { title } = useTaskInput(panel)
  const isSaving = panel.action.isBusy(`rename ${task.id}`)
  const saveTaskTitle = () => void panel.saveTaskTitle(task)
  const cancelTitleEditing = () => panel.editTitle(null)

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter') saveTaskTitle()
    if (event.key !== 'Escape') return
    // Prevent Escape from also closing the panel.
    event.preventDefault()
    if (!isSaving) cancelTitleEditing()
  }

  return (
    <span className="qv-daily-tasks-editor">
      <input
        ref={focusOnMount}
        aria-label={`Edit ${task.title}`}
        maxLength={MAX_TITLE_LENGTH}
        data-panel-field="editingTaskTitle"
        readOnly={isSaving}
        value={joinLinesWithSpaces(title)}
        onChange={(event) => panel.inputStore.setState({ title: event.target.value })}
        onKeyDown={handleKeyDown}
      />
      <IconButton
        icon="check"
        label="Save task title"
        title="Save task"
        busy={isSaving}
        disabled={!title.trim()}
        onClick={saveTaskTitle}
      />
      <IconButton
        icon="close"
        label="Cancel editing task title"
        title="Cancel editing"
        disabled={isSaving}
        onClick={cancelTitleEditing}
      />
    </span>
  )
}

const focusOnMount = (input: HTMLInputElement | null) => input?.focus()
