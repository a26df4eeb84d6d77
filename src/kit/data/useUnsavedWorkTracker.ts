import { use, useRef } from 'react'
import { warnBeforeUnload } from '../context/leavePage.ts'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { usePanelAdapter } from '../context/usePanelAdapter.ts'
import { useUnsavedInputWarning } from '../context/useUnsavedInputWarning.ts'
import { showSaveFailureAlert } from './saveInBackground.ts'
import { useStableCallback } from './useStableCallback.ts'

/** Used as `keptIn` for drafts that the panel itself keeps when it switches views. */
const KEPT_BY_PANEL = {}

export type Unsaved = ReturnType<typeof useUnsavedWorkTracker>

interface UnsavedOptions {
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
  /**
   * Whether the draft is kept when the panel switches views. It is then only lost when the panel
   * closes.
   */
  isKeptBetweenViews?: boolean
  /**
   * The object that keeps the draft while another view is displayed, such as the result of
   * `useKeptForms`. Not needed if the panel itself keeps the draft: see `isKeptBetweenViews`.
   */
  keptIn?: object | undefined
  /**
   * Returns the form element. While the user is leaving and a save has to finish first, the form is
   * inert.
   */
  form?: () => Element | null
}

/**
 * Tracks unsaved work that isn't in a `useForm`:
 *
 *     const unsaved = useUnsavedWorkTracker(letter !== saved && letter)
 *     const save = () => action.run('save', () => unsaved.trackSave(() => saveLetter(letter)))
 *
 * `draft` is the unsaved input, or something falsy once it is saved. Pass an array if its parts are
 * saved one by one, and a function if it is in a store. While there is a draft, the panel isn't
 * refreshed, and the app asks for confirmation before it closes.
 */
export function useUnsavedWorkTracker(
  draft: unknown,
  {
    question,
    delaysRefresh,
    canLeaveWhileSaving = false,
    rowId,
    isKeptBetweenViews = false,
    keptIn = isKeptBetweenViews ? KEPT_BY_PANEL : undefined,
    form,
  }: UnsavedOptions = {},
) {
  /** Returns the parts of the draft that aren't empty: only one, unless `draft` is an array. */
  function getDraftParts(): unknown[] {
    const latestDraft = typeof draft === 'function' ? (draft as () => unknown)() : draft
    return [latestDraft].flat().filter(Boolean)
  }
  const workspace = use(WorkspaceContext)
  const getLatestRowId = useStableCallback(() => rowId)
  const submittedForm = useRef<Element | null>(null)
  /** For each pending save, the parts of the draft that it covers. */
  const pendingSaves = useRef<readonly unknown[][]>([])
  const input = useUnsavedInputWarning({
    isDirty: () => getDraftParts().length > 0 || pendingSaves.current.length > 0,
    isSaving: () => getDraftParts().every((part) => pendingSaves.current.flat().includes(part)),
    delaysLeaving: () => !canLeaveWhileSaving && pendingSaves.current.length > 0,
    keptIn,
    question,
    form: form ?? (() => submittedForm.current),
  })
  usePanelAdapter({
    get dirty() {
      return delaysRefresh?.() ?? getDraftParts().length > 0
    },
  })

  /** Returns a function to call when the save has ended. */
  function addPendingSave(sentParts: unknown[]): () => void {
    const endOwnChanges = workspace?.beginSave()
    submittedForm.current = document.activeElement?.closest('form') ?? null
    // Until the request has finished, the browser asks before the page unloads, even if the form is
    // unmounted earlier.
    const stopWarning = warnBeforeUnload(input.isDirty)
    pendingSaves.current = [...pendingSaves.current, sentParts]
    return () => {
      stopWarning()
      endOwnChanges?.()
      pendingSaves.current = pendingSaves.current.filter((other) => other !== sentParts)
    }
  }

  /** Reopens a closed panel. Returns whether the user sees the form, which shows the error. */
  function showFormAfterFailure(sentParts: readonly unknown[]): boolean {
    const hasReopened = input.handleSaveEnd(false)
    // `rowId` is from the render in which the save started.
    const hasLeftRow = getLatestRowId() !== rowId && sentParts.length > 0
    return (hasReopened || input.isFormOpen()) && !hasLeftRow
  }

  return {
    ...input,
    /**
     * Calls `work`, which saves the draft or only this `part` of it. If the user leaves during the
     * save, they aren't asked whether to discard what is being saved. If the save fails after the
     * panel was closed, the panel opens again. If that isn't possible, the user gets an alert.
     */
    async trackSave<Result>(work: () => Result | Promise<Result>, part?: unknown): Promise<Result> {
      const sentParts = part === undefined ? getDraftParts() : [part]
      const removePendingSave = addPendingSave(sentParts)
      let result: Result
      try {
        result = await work()
      } catch (failure) {
        removePendingSave()
        if (!showFormAfterFailure(sentParts)) alertFailedSave(sentParts, failure)
        throw failure
      }
      // The draft may still be there until the next render, so don't ask whether to discard it.
      const isEverythingSaved = input.isSaving() && pendingSaves.current.length === 1
      if (isEverythingSaved) input.discard()
      removePendingSave()
      input.handleSaveEnd(true)
      return result
    },
    /**
     * Call this for navigation that replaces the draft: `unsaved.confirmDiscard(showNextView)`. If
     * there are unsaved changes, the user has to confirm discarding them before `onLeave` is
     * called.
     */
    confirmDiscard: (onLeave: () => void, ownQuestion = question): void =>
      input.confirmLeave(onLeave, ownQuestion),
  }
}

/**
 * For changes that are saved by a click, without any typed text: `backgroundSaves.trackSave(work)`. The
 * user can close the panel during the save. If the save then fails, the panel reopens.
 */
export const useBackgroundSaveTracker = () =>
  useUnsavedWorkTracker(null, { canLeaveWhileSaving: true })

function alertFailedSave(sentParts: readonly unknown[], failure: unknown) {
  const showAlert = () => showSaveFailureAlert(describeUnsavedInput(sentParts), failure)
  // `useActionRunner` may show an alert for the same failure, but only the first alert is shown.
  // Without any input to quote, let `useActionRunner` go first, because its alert may name the
  // record.
  if (sentParts.length > 0) showAlert()
  else setTimeout(showAlert)
}

/** Quotes the text that wasn't saved, so that the user can type it again. */
const describeUnsavedInput = (unsavedParts: readonly unknown[]) =>
  unsavedParts.length > 0 && unsavedParts.every((part) => typeof part === 'string')
    ? `“${unsavedParts.join('”, “')}”`
    : 'Your last changes'
