import { createStore } from 'zustand/vanilla'
import type { UnsavedInput } from './unsavedInput.ts'

/**
 * Notice for a user who wants to leave a form that is still being saved: first that the save is
 * pending (`saving`), later that they can leave without waiting for it (`canLeave`).
 */
export type WaitingNotice = 'saving' | 'canLeave' | null

const NOTICE_AFTER_MS = 400
export const CAN_LEAVE_AFTER_MS = 8000

/**
 * Number of microtasks to wait after a save has ended. By then, the code that handles the response
 * has run, such as `onSaved`.
 */
const MICROTASKS = 20

export type PendingLeave = ReturnType<typeof createPendingLeave>

/**
 * Postpones leaving a form that is being saved. If the save succeeds, the user leaves. If it fails,
 * they stay with their input. Each panel uses one such object, in which only the latest attempt to
 * leave counts.
 */
export function createPendingLeave() {
  const store = createStore<{ waiting: WaitingNotice }>(() => ({ waiting: null }))
  let pending: { inputs: readonly UnsavedInput[]; onLeave: () => void } | null = null
  let timers: ReturnType<typeof setTimeout>[] = []

  function cancelLeave() {
    timers.forEach(clearTimeout)
    pending?.inputs.forEach((input) => input.setInert(false))
    pending = null
    if (store.getState().waiting) store.setState({ waiting: null })
  }
  function continueLeave() {
    const { onLeave } = pending ?? {}
    cancelLeave()
    onLeave?.()
  }

  /** Calls `onLeave` once the user doesn't have to wait for any of these inputs to be saved. */
  function runWhenSaved(inputs: Iterable<UnsavedInput>, onLeave: () => void) {
    const awaitedInputs = [...inputs].filter((input) => input.delaysLeaving())
    if (awaitedInputs.length === 0) return onLeave()
    cancelLeave()
    // Check again afterwards, because another save may have started.
    pending = { inputs: awaitedInputs, onLeave: () => runWhenSaved(inputs, onLeave) }
    // Make the forms inert: text that is typed now would be lost, because the form is about to
    // close.
    awaitedInputs.forEach((input) => input.setInert(true))
    timers = [
      setTimeout(() => store.setState({ waiting: 'saving' }), NOTICE_AFTER_MS),
      setTimeout(() => store.setState({ waiting: 'canLeave' }), CAN_LEAVE_AFTER_MS),
    ]
  }

  return {
    store,
    cancel: cancelLeave,
    isPending: () => pending !== null,
    runWhenSaved,
    /**
     * Leaves the form without waiting for its save. If the save fails later, the user gets an
     * alert.
     */
    leaveNow() {
      pending?.inputs.forEach((input) => input.setLeftDuringSave(true))
      continueLeave()
    },
    async handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean) {
      const current = pending
      if (!current?.inputs.includes(input)) return
      if (!hasSucceeded) return cancelLeave()
      for (let turn = 0; turn < MICROTASKS; turn++) await Promise.resolve()
      if (pending === current && !current.inputs.some((each) => each.delaysLeaving()))
        continueLeave()
    },
  }
}
