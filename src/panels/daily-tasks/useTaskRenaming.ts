import { useEffect, useEffectEvent, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useUnsavedWorkTracker, type Action, type Loaded } from '../../kit/data/index.ts'
import { updateDailyTask, type DailyTask, type DailyTasks, type TaskId } from './tasks.ts'
import { DISCARD_QUESTION, type NewTaskState } from './useNewTaskForm.ts'

/** Lets the user rename one task at a time. */
export function useTaskRenaming(list: Loaded<DailyTasks>, action: Action, newTask: NewTaskState) {
  // The typed title is in a store instead of React's state, so that typing doesn't re-render the
  // list. `savedTitle` is still needed after the task was deleted, to detect unsaved changes.
  const [titleStore] = useState(() => createStore(() => ({ title: '', savedTitle: '' })))
  const [renamedId, setRenamedId] = useState<TaskId | null>(null)
  const renamedTask = list.data?.tasks.find(({ id }) => id === renamedId) ?? null
  const isTaskDeleted = list.data !== undefined && renamedId !== null && renamedTask === null

  /** If the task was deleted while the user was renaming it, keeps the title for a new task. */
  const moveTitleToNewTask = useEffectEvent(() => {
    const { title, savedTitle } = titleStore.getState()
    if (newTask.getTitle() || title === savedTitle) return
    newTask.setTitle(title)
    newTask.openForm()
    titleStore.setState({ title: '', savedTitle: '' })
  })
  useEffect(() => {
    if (isTaskDeleted) moveTitleToNewTask()
  }, [isTaskDeleted])

  const unsavedTitle = useUnsavedWorkTracker(
    () => {
      const { title } = titleStore.getState()
      return renamedTask !== null && title !== renamedTask.title && title
    },
    { question: DISCARD_QUESTION, canLeaveWhileSaving: true, rowId: renamedId },
  )

  const setRenamedTask = (task: DailyTask | null) => {
    action.clearError()
    list.clearError()
    const title = task?.title ?? ''
    titleStore.setState({ title, savedTitle: title })
    setRenamedId(task?.id ?? null)
  }

  /** Does nothing if the user is already renaming another task. */
  const closeEditorOf = (id: TaskId) =>
    setRenamedId((currentId) => (currentId === id ? null : currentId))

  return {
    task: renamedTask,
    titleStore,
    /** Opens the editor. If the user has changed the title of another task, asks first. */
    start: (task: DailyTask) => unsavedTitle.confirmDiscard(() => setRenamedTask(task)),
    cancel: () => setRenamedTask(null),
    closeEditorOf,

    async save(task: DailyTask) {
      const isSaved = await action.run(`rename ${task.id}`, async () => {
        const title = titleStore.getState().title.trim()
        if (!title) throw new Error('Task title cannot be empty.')
        if (title !== task.title) {
          await unsavedTitle.trackSave(() => updateDailyTask(task.id, { title }))
          list.setData((current) => ({
            ...current,
            tasks: current.tasks.map((other) =>
              other.id === task.id ? { ...other, title } : other,
            ),
          }))
        }
        closeEditorOf(task.id)
      })
      if (isSaved) void list.reload()
    },

    /** Whether the panel is visible. */
    isPanelInView: unsavedTitle.isFormOpen,
  }
}
