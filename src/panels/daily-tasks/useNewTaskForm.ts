import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useKeptForms } from '../../kit/context/index.ts'
import { useQuickAddForm, useStore } from '../../kit/data/index.ts'
import { NEW_TASK, type Priority } from './tasks.ts'

export const DISCARD_QUESTION = 'Discard unsaved Daily Tasks changes?'

export type NewTaskState = ReturnType<typeof useNewTaskState>

/**
 * Holds what the user has entered for a new task, and whether its form is open. The title is in
 * `keptForm`, and the rest in `store`.
 */
export function useNewTaskState() {
  const keptForm = useKeptForms().getOrCreate('new task')
  const [store] = useState(() =>
    createStore(() => ({
      /** Whether the form is expanded. Only used on phones. */
      isFormOpen: false,
      /**
       * The selected priority. It isn't in `keptForm`, because that would make it unsaved input,
       * and a priority without a title isn't worth a question.
       */
      priority: NEW_TASK.priority,
    })),
  )
  return {
    keptForm,
    store,
    /** Returns the title that the user is typing. */
    getTitle(): string {
      // Only fields that the user has changed are in the store.
      const { title = '' }: { title?: string } = keptForm.store.getState()
      return title
    },
    setTitle: (title: string) => keptForm.store.setState({ title }),
    setPriority: (priority: Priority) => store.setState({ priority }),
    openForm: () => store.setState({ isFormOpen: true }),
    closeForm: () => store.setState({ isFormOpen: false }),
  }
}

interface NewTaskFormOptions {
  newTask: NewTaskState
  addTask: (task: typeof NEW_TASK) => Promise<void>
}

/**
 * Returns the form for a new task. It is empty again as soon as a task is submitted, so that users
 * can add one task after the other.
 */
export function useNewTaskForm({ newTask, addTask }: NewTaskFormOptions) {
  const selectedPriority = useStore(newTask.store, ({ priority }) => priority)
  const emptyForm = { title: '', priority: selectedPriority }
  const form = useQuickAddForm(emptyForm, 'title', addTask, {
    keptForm: newTask.keptForm,
    question: DISCARD_QUESTION,
    // Called on submit. The user can fill in the next task while this one is being saved.
    next() {
      newTask.setPriority(NEW_TASK.priority)
      return NEW_TASK
    },
    // Called when all submitted tasks are saved, and no title has been typed for the next one.
    onSaved() {
      // `next` resets the priority on submit. If it differs now, the user has started the next task.
      const hasStartedNextTask = selectedPriority !== NEW_TASK.priority
      if (!hasStartedNextTask) newTask.closeForm()
    },
  })
  const choosePriority = (priority: Priority) => {
    newTask.setPriority(priority)
    // If adding a task has failed, the form still contains that task with its own priority, so
    // change it there as well.
    form.change({ priority })
  }
  return { form, priority: { value: form.values.priority, onChange: choosePriority } }
}
