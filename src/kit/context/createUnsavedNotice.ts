/**
 * Controls the notice that something else couldn't be opened because this panel has unsaved edits.
 * Once it's displayed, it stays until everything is saved.
 */
export function createUnsavedNotice(
  hasUnsavedEdits: () => boolean,
  setVisible: (isVisible: boolean) => void,
) {
  let isVisible = false
  /** Set by `show`. Unlike `hasUnsavedEdits`, this includes forms that aren't displayed. */
  let hasUnsavedInput = () => false
  const update = () => {
    const shouldBeVisible = hasUnsavedEdits() || hasUnsavedInput()
    if (shouldBeVisible !== isVisible) setVisible(shouldBeVisible)
    isVisible = shouldBeVisible
  }
  return {
    /** Shows the notice, unless everything is saved. */
    show(hasInput: () => boolean) {
      hasUnsavedInput = hasInput
      update()
    },
    hideIfSaved() {
      if (isVisible) update()
    },
  }
}
