import { use, useRef, useState } from 'react'
import { warnBeforeUnload } from '../context/leavePage.ts'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { usePanelAdapter } from '../context/usePanelAdapter.ts'
import { useUnsavedInputWarning } from '../context/useUnsavedInputWarning.ts'
import { showSaveFailureAlert } from './showSaveFailureAlert.ts'
import { useStableCallback } from './useStableCallback.ts'

export type Unsaved = ReturnType<typeof useSaveTracker>

export interface SaveTrackerOptions {
  /**
   * The app asks this before it closes the panel while there is a draft. Defaults to the panel's own
   * question.
   */
  question?: string | undefined
  /**
   * Returns whether refreshes of the panel have to wait. By default they wait as long as there is a
   * draft.
   */
  delaysRefresh?: () => boolean
  /**
   * Whether the user can leave while a save is still running. Use this for minor changes and for
   * very slow saves.
   */
  canLeaveWhileSaving?: boolean
  /**
   * ID of the list row that is being edited. If another row is open when the save fails, the user
   * gets an alert.
   */
  rowId?: string | number | null
}

/** Only used by `useForm`. */
interface FormTrackerOptions extends SaveTrackerOptions {
  /**
   * The object that keeps the draft while another view is displayed, such as the result of
   * `useKeptForms`.
   */
  keptBy?: object | undefined
  /**
   * Returns the form element, which is inert while the user is leaving and a save has to finish first.
   * Defaults to the form that had the focus when the save started.
   */
  form?: () => Element | null
}

/**
 * Registers a draft with the surrounding panel, and tracks its saves. `getDraftParts` returns the
 * unsaved input: a single item if it is saved as a whole, and nothing once it is saved.
 *
 * For example, a list of two changed rows is `[first, second]`. While `first` is being saved, the user
 * is still asked about `second` before the panel closes.
 */
export function useSaveTracker(
  getDraftParts: () => readonly unknown[],
  { question, delaysRefresh, canLeaveWhileSaving = false, rowId, keptBy, form }: FormTrackerOptions,
) {
  /** For each pending save, the parts of the draft that it covers. */
  const [pendingSaves] = useState(() => new Set<readonly unknown[]>())
  const isEverythingSent = () => {
    const sentParts = [...pendingSaves].flat()
    return getDraftParts().every((part) => sentParts.includes(part))
  }
  const submittedForm = useRef<Element | null>(null)
  const workspace = use(WorkspaceContext)

  const input = useUnsavedInputWarning({
    isDirty: () => getDraftParts().length > 0 || pendingSaves.size > 0,
    // Only called while `isDirty` returns true. If everything was sent, a save is then pending.
    isSaving: isEverythingSent,
    delaysLeaving: () => !canLeaveWhileSaving && pendingSaves.size > 0,
    keptBy,
    question,
    form: form ?? (() => submittedForm.current),
  })
  usePanelAdapter({
    get dirty() {
      return delaysRefresh?.() ?? getDraftParts().length > 0
    },
  })

  // `trackSave` keeps the draft and `rowId` of the render in which the save started. These return
  // the latest ones.
  const getLatestDraftParts = useStableCallback(getDraftParts)
  const getLatestRowId = useStableCallback(() => rowId)

  /**
   * Calls `work`, which saves the draft or only this `part` of it. If the user leaves during the
   * save, they aren't asked whether to discard what is being saved. If the save fails after the panel
   * was closed, the panel opens again. If that isn't possible, the user gets an alert.
   */
  async function trackSave<Result>(
    work: () => Result | Promise<Result>,
    part?: unknown,
  ): Promise<Result> {
    const sentParts = part === undefined ? getDraftParts() : [part]
    const removePendingSave = addPendingSave(sentParts)
    let result: Result
    try {
      result = await work()
    } catch (failure) {
      removePendingSave()
      const isFormDisplayed = reopenFormAfterFailure(sentParts)
      if (!isFormDisplayed) alertFailedSave(sentParts, failure)
      throw failure
    }
    removePendingSave()
    const isWholeDraftSaved = getLatestDraftParts().every((each) => sentParts.includes(each))
    // The saved draft may still be there until the next render. Don't ask whether to discard it.
    if (isWholeDraftSaved && pendingSaves.size === 0) input.discard()
    input.handleSaveEnd(true)
    return result
  }

  /** Returns a function to call when the save has ended. */
  function addPendingSave(sentParts: readonly unknown[]): () => void {
    const endOwnChanges = workspace?.beginSave()
    submittedForm.current = document.activeElement?.closest('form') ?? null
    // Until the request has finished, the browser asks before the page unloads, even if the form is
    // unmounted earlier.
    const stopWarning = warnBeforeUnload(input.isDirty)
    pendingSaves.add(sentParts)
    return () => {
      stopWarning()
      endOwnChanges?.()
      pendingSaves.delete(sentParts)
    }
  }

  /** Reopens a closed panel. Returns whether the user sees the form, which shows the error. */
  function reopenFormAfterFailure(sentParts: readonly unknown[]): boolean {
    const hasReopened = input.handleSaveEnd(false)
    const hasLeftRow = getLatestRowId() !== rowId && sentParts.length > 0
    return (hasReopened || input.isFormOpen()) && !hasLeftRow
  }

  return {
    ...input,
    trackSave,
    /**
     * Call this for navigation that replaces the draft: `unsaved.confirmDiscard(showNextView)`. If
     * there are unsaved changes, the user has to confirm discarding them before `onLeave` is
     * called.
     */
    confirmDiscard: (onLeave: () => void, ownQuestion = question): void =>
      input.confirmLeave(onLeave, ownQuestion),
  }
}

function alertFailedSave(sentParts: readonly unknown[], failure: unknown) {
  const showAlert = () => showSaveFailureAlert(failure, sentParts)
  // `useActionRunner` may show an alert for the same failure, but only the first alert is shown.
  // Without any input to quote, let `useActionRunner` go first, because its alert may name the
  // record.
  if (sentParts.length > 0) showAlert()
  else setTimeout(showAlert)
}
