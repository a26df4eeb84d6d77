import { createStore } from 'zustand/vanilla'
import type { UnsavedInput } from './unsavedInput.ts'

/**
 * Notice for a user who wants to leave a form that is still being saved: first that the save is
 * pending (`saving`), later that they can leave without waiting for it (`canLeave`).
 */
export type WaitingNotice = 'saving' | 'canLeave' | null

const NOTICE_AFTER_MS = 400
export const CAN_LEAVE_AFTER_MS = 8000

/** The user's attempt to leave forms, which waits until some of them are saved. */
interface LeaveAttempt {
  formInputs: Iterable<UnsavedInput>
  savingInputs: readonly UnsavedInput[]
  onLeave: () => void
}

export type PendingLeave = ReturnType<typeof createPendingLeave>

/**
 * Postpones leaving a form that is being saved. For example, the user clicks "Save" and then "Back":
 *
 * 1. `runWhenSaved(inputs, showList)` makes the form inert and waits.
 * 2. `handleSaveEnd` calls `showList` if the save was successful. If it has failed, the user stays
 *    with their input.
 *
 * Each panel uses one such object, in which only the latest attempt to leave counts.
 */
export function createPendingLeave() {
  const store = createStore<{ waiting: WaitingNotice }>(() => ({ waiting: null }))
  let attempt: LeaveAttempt | null = null
  let noticeTimers: ReturnType<typeof setTimeout>[] = []

  /** Calls `onLeave` once the user doesn't have to wait for any of these inputs to be saved. */
  function runWhenSaved(formInputs: Iterable<UnsavedInput>, onLeave: () => void) {
    const savingInputs = [...formInputs].filter((input) => input.delaysLeaving())
    if (savingInputs.length === 0) return onLeave()
    cancel()
    attempt = { formInputs, savingInputs, onLeave }
    // Make the forms inert: text that is typed now would be lost, because the form is about to
    // close.
    savingInputs.forEach((input) => input.setInert(true))
    noticeTimers = [
      setTimeout(() => store.setState({ waiting: 'saving' }), NOTICE_AFTER_MS),
      setTimeout(() => store.setState({ waiting: 'canLeave' }), CAN_LEAVE_AFTER_MS),
    ]
  }

  function cancel() {
    noticeTimers.forEach(clearTimeout)
    attempt?.savingInputs.forEach((input) => input.setInert(false))
    attempt = null
    if (store.getState().waiting) store.setState({ waiting: null })
  }

  /** Leaves the forms, unless another save has started in the meantime. Then it waits for that. */
  function leaveUnlessSavingAgain({ formInputs, onLeave }: LeaveAttempt) {
    cancel()
    runWhenSaved(formInputs, onLeave)
  }

  return {
    store,
    cancel,
    isPending: () => attempt !== null,
    runWhenSaved,
    /**
     * Leaves the form without waiting for its save. If the save fails later, the user gets an
     * alert.
     */
    leaveNow() {
      if (!attempt) return
      attempt.savingInputs.forEach((input) => input.setLeftDuringSave(true))
      // `delaysLeaving` now returns false for these inputs, so this calls `onLeave`.
      leaveUnlessSavingAgain(attempt)
    },
    async handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean) {
      const attemptAtSaveEnd = attempt
      if (!attemptAtSaveEnd?.savingInputs.includes(input)) return
      if (!hasSucceeded) return cancel()
      await waitForSaveHandlers()
      const wasCanceledOrReplaced = attempt !== attemptAtSaveEnd
      if (wasCanceledOrReplaced) return
      const isStillSaving = attemptAtSaveEnd.savingInputs.some((each) => each.delaysLeaving())
      if (!isStillSaving) leaveUnlessSavingAgain(attemptAtSaveEnd)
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
