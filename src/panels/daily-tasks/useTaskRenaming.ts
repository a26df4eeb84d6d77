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
  const [renamedId, setRenamedId] = useState<TaskId | null>(null)
  /** Null if the user isn't renaming any task, or if it was deleted since. */
  const task = list.data?.tasks.find(({ id }) => id === renamedId) ?? null
  // The typed title is in a store instead of React's state, so that typing doesn't re-render the
  // list. `titleBefore` is the task's title when the user started to rename it. It's needed if the
  // task is deleted, because `task.title` is then no longer available.
  const [titleStore] = useState(() => createStore(() => ({ title: '', titleBefore: '' })))

  const getUnsavedTitle = () => {
    const { title } = titleStore.getState()
    const isUnsaved = task !== null && title !== task.title
    return isUnsaved ? title : null
  }
  const titleTracker = useUnsavedWorkTracker(getUnsavedTitle, {
    question: DISCARD_QUESTION,
    canLeaveWhileSaving: true,
    rowId: renamedId,
  })

  // Don't lose the typed title if the task is deleted elsewhere. Move it to the form for a new task,
  // unless the user has already entered something there.
  const moveTitleToNewTask = useEffectEvent(() => {
    const { title, titleBefore } = titleStore.getState()
    if (newTask.getTitle() || title === titleBefore) return
    newTask.setTitle(title)
    newTask.openForm()
    titleStore.setState({ title: '', titleBefore: '' })
  })
  const isTaskDeleted = list.data !== undefined && renamedId !== null && task === null
  useEffect(() => {
    if (isTaskDeleted) moveTitleToNewTask()
  }, [isTaskDeleted])

  const setRenamedTask = (renamedTask: DailyTask | null) => {
    action.clearError()
    list.clearError()
    const title = renamedTask?.title ?? ''
    titleStore.setState({ title, titleBefore: title })
    setRenamedId(renamedTask?.id ?? null)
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
    setRenamedId((currentId) => (currentId === id ? null : currentId))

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
