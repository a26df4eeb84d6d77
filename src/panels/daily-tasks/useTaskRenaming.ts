import { useEffect, useEffectEvent, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useUnsavedWorkTracker, type Action, type Loaded } from '../../kit/data/index.ts'
import { updateDailyTask, type DailyTask, type DailyTasks, type TaskId } from './tasks.ts'
import { DISCARD_QUESTION, type NewTaskState } from './useNewTaskForm.ts'

interface TaskRenamingOptions {
  list: Loaded<DailyTasks>
  action: Action
  /** Receives the typed title if the task is deleted while the user is renaming it. */
  newTask: NewTaskState
}

/** Lets the user rename one task at a time. */
export function useTaskRenaming({ list, action, newTask }: TaskRenamingOptions) {
  /** The task as it was when the user started to rename it. */
  const [taskAtStart, setTaskAtStart] = useState<DailyTask | null>(null)
  /** The same task as it is now. Null if the user isn't renaming any task, or if it was deleted. */
  const task = list.data?.tasks.find(({ id }) => id === taskAtStart?.id) ?? null
  // The typed title is in a store instead of React's state, so that typing doesn't re-render the list.
  const [titleStore] = useState(() => createStore(() => ({ title: '' })))

  const getUnsavedTitle = () => {
    const { title } = titleStore.getState()
    const isUnsaved = task !== null && title !== task.title
    return isUnsaved ? title : null
  }
  const titleTracker = useUnsavedWorkTracker(getUnsavedTitle, {
    question: DISCARD_QUESTION,
    canLeaveWhileSaving: true,
    rowId: taskAtStart?.id ?? null,
  })

  // Don't lose the typed title if the task is deleted elsewhere. Move it to the form for a new task,
  // unless the user has already entered something there.
  const moveTitleToNewTask = useEffectEvent(() => {
    const { title } = titleStore.getState()
    if (!taskAtStart || title === taskAtStart.title || newTask.getTitle()) return
    newTask.setTitle(title)
    newTask.openForm()
    titleStore.setState({ title: taskAtStart.title })
  })
  const isTaskDeleted = list.data !== undefined && taskAtStart !== null && task === null
  useEffect(() => {
    if (isTaskDeleted) moveTitleToNewTask()
  }, [isTaskDeleted])

  const setRenamedTask = (renamedTask: DailyTask | null) => {
    action.clearError()
    list.clearError()
    titleStore.setState({ title: renamedTask?.title ?? '' })
    setTaskAtStart(renamedTask)
  }

  async function save({ id, title: savedTitle }: DailyTask) {
    const isSaved = await action.run(`rename ${id}`, async () => {
      const title = titleStore.getState().title.trim()
      if (!title) throw new Error('Task title cannot be empty.')
      if (title !== savedTitle) {
        await titleTracker.trackSave(() => updateDailyTask(id, { title }))
        list.setData((current) => ({
          ...current,
          tasks: current.tasks.map((other) => (other.id === id ? { ...other, title } : other)),
        }))
      }
      closeEditorOf(id)
    })
    if (isSaved) void list.reload()
  }

  /** After a request, the user may already be renaming another task. Its editor stays open. */
  const closeEditorOf = (id: TaskId) =>
    setTaskAtStart((current) => (current?.id === id ? null : current))

  return {
    task,
    titleStore,
    /** Opens the editor. If the user has changed the title of another task, asks first. */
    start: (renamedTask: DailyTask) =>
      titleTracker.confirmDiscard(() => setRenamedTask(renamedTask)),
    cancel: () => setRenamedTask(null),
    save,
    closeEditorOf,
  }
}
