/**
 * Controls the notice that something else couldn't be opened because this panel has unsaved edits.
 * Once it's displayed, it stays until everything is saved.
 */
export function createUnsavedNotice(
  hasUnsavedEdits: () => boolean,
  setVisible: (isVisible: boolean) => void,
) {
  let isVisible = false
  /** The check that was passed to `show`. It is repeated until everything is saved. */
  let hasUnsavedText = () => false
  const update = () => {
    const shouldBeVisible = hasUnsavedEdits() || hasUnsavedText()
    if (shouldBeVisible !== isVisible) setVisible(shouldBeVisible)
    isVisible = shouldBeVisible
  }
  return {
    /**
     * Shows the notice if there are unsaved edits, or if `hasText` finds unsaved text in the fields.
     */
    show(hasText: () => boolean) {
      hasUnsavedText = hasText
      update()
    },
    hideIfSaved() {
      if (isVisible) update()
    },
  }
}
