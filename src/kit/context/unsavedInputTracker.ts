import { confirmAction } from '../page/browserDialogs.ts'
import type { UnsavedInput } from './unsavedInput.ts'
import { createPendingLeave } from './pendingLeave.ts'

export type UnsavedInputTracker = ReturnType<typeof createUnsavedInputTracker>

interface TrackerOptions {
  /** Asked before input is discarded, unless the form or the navigation has its own question. */
  question?: string | undefined
  /** Called when a save ends after the panel was closed. Returns whether the panel opens again. */
  onSaveEnd?: (hasWorked: boolean) => boolean
  pendingLeave?: ReturnType<typeof createPendingLeave>
}

/** Tracks all unsaved input of one panel, in any number of forms. */
export function createUnsavedInputTracker(
  isOpen: () => boolean,
  {
    question: defaultQuestion,
    onSaveEnd = () => false,
    pendingLeave = createPendingLeave(),
  }: TrackerOptions = {},
) {
  const inputs = new Set<UnsavedInput>()
  const getDirtyInputs = () =>
    isOpen() ? [...inputs].filter((text) => text.isDirty() && !text.isSaving()) : []
  const discard = (all: readonly UnsavedInput[]) => all.forEach((text) => text.discard())
  const discardAll = () =>
    inputs.forEach((text) => {
      text.discard()
      text.setDetached(true)
    })
  const isSaving = () => [...inputs].some((text) => text.isDirty() && text.isSaving())

  function leave(leaving: Iterable<UnsavedInput>, go: () => void, question = defaultQuestion) {
    // The panel was closed and will restart when a save has ended. Until then, nothing that follows
    // from the save may switch its view.
    if (!isOpen() && pendingLeave.isPending()) return
    pendingLeave.cancel()
    const awaited = [...leaving].filter((text) => text.delaysLeaving())
    if (awaited.length > 0) return pendingLeave.wait(awaited, () => leave(leaving, go, question))
    const all = isOpen() ? [...leaving] : []
    const containers = all.filter((text) => text.container())
    const lost = all.filter((text) =>
      text.isLostWithForm(containers.map((text) => text.container())),
    )
    if (!confirmLoss(lost, question)) return
    discard([...lost, ...containers])
    go()
  }

  function reopenWhenSaved(begin: () => void) {
    const awaited = [...inputs].filter((text) => text.delaysLeaving())
    if (awaited.length > 0) pendingLeave.wait(awaited, () => reopenWhenSaved(begin))
    else begin()
  }

  return {
    isOpen,
    question: defaultQuestion,
    pendingLeave,
    add(text: UnsavedInput) {
      inputs.add(text)
      return (): void => void inputs.delete(text)
    },
    /** Whether the form is still displayed. */
    isInView: (text: UnsavedInput) => isOpen() && inputs.has(text),
    isSaving,
    /** Whether all unsaved input is being saved in the background. */
    isOnlySavingInBackground: () =>
      [...inputs].every((text) => !text.isDirty() || text.isBackgroundSave()),
    /** Whether leaving has to wait for a save. */
    delaysLeaving: () => [...inputs].some((text) => text.delaysLeaving()),
    /** Returns true if the save failed and the panel, which was closed, opens again. */
    saveEnded(text: UnsavedInput, hasWorked: boolean): boolean {
      text.setDetached(false)
      // If the form was removed, there is nothing to return to, even if the save failed.
      const isOver = hasWorked || !inputs.has(text)
      void pendingLeave.saveEnded(text, isOver)
      return !isOpen() && !(isOver && isSaving()) && onSaveEnd(isOver)
    },
    /** Whether closing the panel now would lose input. */
    isDirty: () => getDirtyInputs().length > 0,
    /** The section that contains the first unsaved input. */
    firstSection: () => getDirtyInputs()[0]?.section() ?? null,
    /** Asks before the panel closes. The input is kept until `discard` is called. */
    confirmClose: (): boolean => confirmLoss(getDirtyInputs(), defaultQuestion),
    discard: () => discard(getDirtyInputs()),
    /** Also discards input that is being saved. */
    discardAll,
    /**
     * For navigation within the panel that removes forms. Calls `go` immediately, or once pending
     * saves have finished. Asks about unsaved input first, and discards it after a yes.
     */
    confirmLeave: (go: () => void, question?: string) => leave(inputs, go, question),
    /** Reopens the panel: calls `begin` once pending saves have finished. */
    reopenWhenSaved,
    /** For navigation that can't wait for saves. Returns whether the user agrees to leave. */
    confirmLeaveNow(): boolean {
      pendingLeave.cancel()
      const isFree = confirmLoss(getDirtyInputs(), defaultQuestion)
      if (isFree) discardAll()
      return isFree
    },
    /** Like `confirmLeave`, for a single form. */
    confirmLeaveInput: (text: UnsavedInput, go: () => void, question?: string) =>
      leave([text], go, question),
  }
}

/** Asks a single question for all input that would be lost, preferably one of the forms' own. */
function confirmLoss(
  lost: readonly UnsavedInput[],
  question = 'Discard unsaved changes?',
): boolean {
  const own = lost.map((text) => text.question()).findLast(Boolean)
  return lost.length === 0 || confirmAction(own ?? question)
}
