import { useEffect, useEffectEvent, useState } from 'react'
import { createStore, type StoreApi } from 'zustand/vanilla'
import { useUnsavedWorkTracker, type Action, type Loaded } from '../../kit/data/index.ts'
import { updateDailyTask, type DailyTask, type DailyTasks, type TaskId } from './tasks.ts'
import { DISCARD_QUESTION, type NewTaskState } from './useNewTaskForm.ts'

interface TaskRenamingOptions {
  list: Loaded<DailyTasks>
  action: Action
  /** Receives the typed title if the task is deleted while the user is renaming it. */
  newTask: NewTaskState
}

interface TitleInput {
  /** The title that the user is typing. */
  title: string
  /**
   * The task's title when the user started to rename it. Unlike the title in the list, it's still
   * known after the task was deleted.
   */
  titleBefore: string
}

const NO_TITLE: TitleInput = { title: '', titleBefore: '' }

/** Lets the user rename one task at a time. */
export function useTaskRenaming({ list, action, newTask }: TaskRenamingOptions) {
  // The title is in a store instead of React's state, so that typing doesn't re-render the list.
  const [titleStore] = useState(() => createStore(() => NO_TITLE))
  const [renamedId, setRenamedId] = useState<TaskId | null>(null)
  const renamedTask = list.data?.tasks.find(({ id }) => id === renamedId) ?? null
  const isTaskDeleted = list.data !== undefined && renamedId !== null && renamedTask === null
  useMoveTitleOfDeletedTask({ isTaskDeleted, titleStore, newTask })

  const getUnsavedTitle = () => {
    const { title } = titleStore.getState()
    const isUnsaved = renamedTask !== null && title !== renamedTask.title
    return isUnsaved ? title : null
  }
  const unsavedTitle = useUnsavedWorkTracker(getUnsavedTitle, {
    question: DISCARD_QUESTION,
    canLeaveWhileSaving: true,
    rowId: renamedId,
  })

  const setRenamedTask = (task: DailyTask | null) => {
    action.clearError()
    list.clearError()
    titleStore.setState(task ? { title: task.title, titleBefore: task.title } : NO_TITLE)
    setRenamedId(task?.id ?? null)
  }

  async function save(task: DailyTask) {
    const isSaved = await action.run(`rename ${task.id}`, async () => {
      const title = titleStore.getState().title.trim()
      if (!title) throw new Error('Task title cannot be empty.')
      if (title !== task.title) {
        await unsavedTitle.trackSave(() => updateDailyTask(task.id, { title }))
        list.setData((current) => ({
          ...current,
          tasks: current.tasks.map((other) => (other.id === task.id ? { ...other, title } : other)),
        }))
      }
      closeEditorOf(task.id)
    })
    if (isSaved) void list.reload()
  }

  /** After a request, the user may already be renaming another task. Its editor stays open. */
  const closeEditorOf = (id: TaskId) =>
    setRenamedId((currentId) => (currentId === id ? null : currentId))

  return {
    task: renamedTask,
    titleStore,
    /** Opens the editor. If the user has changed the title of another task, asks first. */
    start: (task: DailyTask) => unsavedTitle.confirmDiscard(() => setRenamedTask(task)),
    cancel: () => setRenamedTask(null),
    save,
    closeEditorOf,
  }
}

interface DeletedTaskOptions {
  isTaskDeleted: boolean
  titleStore: StoreApi<TitleInput>
  newTask: NewTaskState
}

/**
 * If a task is deleted while the user is renaming it, moves the typed title to the form for a new
 * task, unless the user has already entered something there.
 */
function useMoveTitleOfDeletedTask({ isTaskDeleted, titleStore, newTask }: DeletedTaskOptions) {
  const moveTitleToNewTask = useEffectEvent(() => {
    const { title, titleBefore } = titleStore.getState()
    if (newTask.getTitle() || title === titleBefore) return
    newTask.setTitle(title)
    newTask.openForm()
    titleStore.setState(NO_TITLE)
  })
  useEffect(() => {
    if (isTaskDeleted) moveTitleToNewTask()
  }, [isTaskDeleted])
}
