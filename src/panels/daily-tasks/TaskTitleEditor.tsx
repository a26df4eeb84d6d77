import type { KeyboardEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { joinLinesWithSpaces } from '../../lib/text.ts'
import { MAX_TITLE_LENGTH, type DailyTask } from './tasks.ts'
import type { DailyTasksState } from './useDailyTasks.ts'

interface TaskTitleEditorProps {
  task: DailyTask
  dailyTasks: DailyTasksState
}

export function TaskTitleEditor({ task, dailyTasks }: TaskTitleEditorProps) {
  const { renaming } = dailyTasks
  const title = useStore(renaming.titleStore, (input) => input.title)
  const isSaving = dailyTasks.action.isBusy(`rename ${task.id}`)
  const saveTaskTitle = () => void renaming.save(task)

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter') saveTaskTitle()
    if (event.key !== 'Escape') return
    // Prevent Escape from also closing the panel.
    event.preventDefault()
    if (!isSaving) renaming.cancel()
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
        onChange={(event) => renaming.titleStore.setState({ title: event.target.value })}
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
        onClick={renaming.cancel}
      />
    </span>
  )
}

const focusOnMount = (input: HTMLInputElement | null) => input?.focus()
