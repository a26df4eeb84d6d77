import { createUnsavedInput, type UnsavedInputTracker } from '../../kit/context/index.ts'

interface SaveToWaitFor {
  /** Resolves with whether the save was successful. */
  save: Promise<boolean>
  isSaving: () => boolean
  onLeave: () => void
}

/**
 * Calls `onLeave` once a save has succeeded, or when the user chooses not to wait any longer. If the
 * save fails, the user stays. Use this for saves that don't belong to a form.
 */
export function leaveAfterSave(
  { pendingLeave }: UnsavedInputTracker,
  { save, isSaving, onLeave }: SaveToWaitFor,
): void {
  // `pendingLeave` only waits for forms, so describe the save as that of a form.
  const saveAsForm = createUnsavedInput({ isDirty: isSaving, delaysLeaving: isSaving })
  pendingLeave.runWhenSaved([saveAsForm], onLeave)
  void save.then((isSuccessful) => pendingLeave.handleSaveEnd(saveAsForm, isSuccessful))
}
