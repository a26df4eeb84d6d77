import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useKeptForms } from '../../kit/context/index.ts'
import { useQuickAddForm, useStore } from '../../kit/data/index.ts'
import { NEW_TASK, type Priority } from './tasks.ts'

export const DISCARD_QUESTION = 'Discard unsaved Daily Tasks changes?'

export type NewTaskState = ReturnType<typeof useNewTaskState>

/** Holds what the user has entered for a new task, and whether its form is open. */
export function useNewTaskState() {
  const input = useKeptForms().getOrCreate('new task')
  const [store] = useState(() =>
    createStore(() => ({
      /** Whether the form is expanded. Only used on phones. */
      isFormOpen: false,
      /**
       * Priority of the task that the user adds next. It isn't part of `input`, because a priority
       * without a title doesn't count as unsaved input.
       */
      nextPriority: NEW_TASK.priority,
    })),
  )
  return {
    input,
    store,
    /** Returns the title that the user is typing. */
    getTitle(): string {
      // Only fields that the user has changed are in the store.
      const { title = '' }: { title?: string } = input.store.getState()
      return title
    },
    setTitle: (title: string) => input.store.setState({ title }),
    openForm: () => store.setState({ isFormOpen: true }),
    closeForm: () => store.setState({ isFormOpen: false }),
  }
}

interface NewTaskFormOptions {
  newTask: NewTaskState
  addTask: (task: typeof NEW_TASK) => Promise<void>
}

/**
 * Returns the form for a new task. After a save, it is empty again, so that users can add one task
 * after the other.
 */
export function useNewTaskForm({ newTask, addTask }: NewTaskFormOptions) {
  const { input, store } = newTask
  const nextPriority = useStore(store, (state) => state.nextPriority)
  const form = useQuickAddForm({ ...NEW_TASK, priority: nextPriority }, 'title', addTask, {
    keptForm: input,
    question: DISCARD_QUESTION,
    // Called when the user submits a task, before it is saved.
    next() {
      store.setState({ nextPriority: NEW_TASK.priority })
      return NEW_TASK
    },
    onSaved(nextTask) {
      // Keep the form open if the user has already selected a priority for the next task.
      if (nextTask.priority === NEW_TASK.priority) newTask.closeForm()
    },
  })
  const choosePriority = (priority: Priority) => {
    store.setState({ nextPriority: priority })
    // If adding a task has failed, the form still contains that task with its own priority, so
    // change it there as well.
    form.change({ priority })
  }
  return { form, priority: { value: form.values.priority, onChange: choosePriority } }
}
