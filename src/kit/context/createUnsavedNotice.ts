/**
 * Controls the notice that something else couldn't be opened because this panel has unsaved edits.
 * Once it's displayed, it stays until everything is saved.
 */
export function createUnsavedNotice(
  hasEdits: () => boolean,
  setVisible: (isVisible: boolean) => void,
) {
  let isVisible = false
  let hasUnsavedText = () => false
  const update = () => {
    const hasUnsavedInput = hasEdits() || hasUnsavedText()
    if (hasUnsavedInput !== isVisible) setVisible(hasUnsavedInput)
    isVisible = hasUnsavedInput
  }
  return {
    /** Shows the notice if there are unsaved edits. `hasText` also checks for text in fields. */
    show(hasText: () => boolean) {
      hasUnsavedText = hasText
      update()
    },
    hideIfSaved() {
      if (isVisible) update()
    },
  }
}
