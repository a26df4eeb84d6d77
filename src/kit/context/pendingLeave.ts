import { createStore } from 'zustand/vanilla'
import type { UnsavedInput } from './unsavedInput.ts'

/**
 * Notice for a user who wants to leave a form that is still being saved: first that the save is
 * pending (`saving`), later that they can leave without waiting for it (`canLeave`).
 */
export type WaitingNotice = 'saving' | 'canLeave' | null

const NOTICE_AFTER_MS = 400
export const CAN_LEAVE_AFTER_MS = 8000

export type PendingLeave = ReturnType<typeof createPendingLeave>

/**
 * Postpones leaving a form that is being saved. If the save succeeds, the user leaves. If it fails,
 * they stay with their input. Each panel uses one such object, in which only the latest attempt to
 * leave counts.
 */
export function createPendingLeave() {
  const store = createStore<{ waiting: WaitingNotice }>(() => ({ waiting: null }))
  /** The attempt to leave that waits for a save. */
  let pending: { savingInputs: readonly UnsavedInput[]; retryLeave: () => void } | null = null
  let noticeTimers: ReturnType<typeof setTimeout>[] = []

  /** Calls `onLeave` once the user doesn't have to wait for any of these inputs to be saved. */
  function runWhenSaved(inputs: Iterable<UnsavedInput>, onLeave: () => void) {
    const savingInputs = [...inputs].filter((input) => input.delaysLeaving())
    if (savingInputs.length === 0) return onLeave()
    cancelLeave()
    // When these saves have ended, start over, because another save may have started.
    pending = { savingInputs, retryLeave: () => runWhenSaved(inputs, onLeave) }
    // Make the forms inert: text that is typed now would be lost, because the form is about to
    // close.
    savingInputs.forEach((input) => input.setInert(true))
    noticeTimers = [
      setTimeout(() => store.setState({ waiting: 'saving' }), NOTICE_AFTER_MS),
      setTimeout(() => store.setState({ waiting: 'canLeave' }), CAN_LEAVE_AFTER_MS),
    ]
  }

  function cancelLeave() {
    noticeTimers.forEach(clearTimeout)
    pending?.savingInputs.forEach((input) => input.setInert(false))
    pending = null
    if (store.getState().waiting) store.setState({ waiting: null })
  }

  function stopWaitingAndRetry() {
    const retryLeave = pending?.retryLeave
    cancelLeave()
    retryLeave?.()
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
      // These inputs no longer delay leaving, so the retry doesn't wait for them.
      pending?.savingInputs.forEach((input) => input.setLeftDuringSave(true))
      stopWaitingAndRetry()
    },
    async handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean) {
      const current = pending
      if (!current?.savingInputs.includes(input)) return
      if (!hasSucceeded) return cancelLeave()
      await waitForSaveHandlers()
      const isStillPending = pending === current
      const isStillSaving = current.savingInputs.some((each) => each.delaysLeaving())
      if (isStillPending && !isStillSaving) stopWaitingAndRetry()
    },
  }
}

/**
 * Waits until the code that handles the response of a save has run, such as `onSaved`. This takes
 * fewer than 20 microtasks.
 */
async function waitForSaveHandlers() {
  for (let microtask = 0; microtask < 20; microtask++) await Promise.resolve()
}
