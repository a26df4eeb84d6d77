/** What a form reports about its input on every render. */
export interface UnsavedInputFacts {
  isDirty: () => boolean
  /** Returns whether the input is being saved. The save continues even if the panel closes. */
  isSaving?: () => boolean
  /** Returns whether the user has to wait for the save before leaving the form. */
  delaysLeaving?: () => boolean
  /**
   * Object that keeps the input while the form isn't displayed, such as the result of
   * `useKeptForms()`. Removing the form then doesn't lose the input, unless this object is removed
   * with it.
   */
  keptIn?: object | undefined
  /**
   * Set if this entry reports the unsaved input of all forms in a `keptIn` object, not that of a
   * single form. The value is that object.
   */
  container?: object
  /** The question to ask before the input is discarded. Defaults to the panel's question. */
  question?: string | undefined
  /** The section that contains the form. */
  section?: SectionRef | null
  /** The form element. It is made inert while the app waits for a save before leaving the form. */
  form?: () => Element | null
}

export interface SectionRef {
  readonly current: HTMLElement | null
}

export type UnsavedInput = ReturnType<typeof createUnsavedInputState>

export function createUnsavedInputState(
  initialFacts: UnsavedInputFacts = { isDirty: () => false },
) {
  let facts = initialFacts
  let isDiscarded = false
  /** Whether the user has left the form without waiting for its save. */
  let wasLeftDuringSave = false
  const hasUnsavedInput = () => !isDiscarded && facts.isDirty()
  const isSaving = () => facts.isSaving?.() ?? false
  const shouldDelayLeaving = () => !wasLeftDuringSave && (facts.delaysLeaving?.() ?? false)
  return {
    update(latest: UnsavedInputFacts) {
      facts = latest
      isDiscarded = false
    },
    /** Marks the input as discarded, until the form reports its state again on its next render. */
    discard() {
      isDiscarded = true
    },
    /**
     * Whether the input is being saved in the background: the save continues without the form, and
     * leaving the form doesn't wait for it.
     */
    isBackgroundSave: () => facts.keptIn !== undefined && isSaving() && !shouldDelayLeaving(),
    setLeftDuringSave(value: boolean) {
      wasLeftDuringSave = value
    },
    isDirty: hasUnsavedInput,
    isSaving,
    delaysLeaving: shouldDelayLeaving,
    container: () => facts.container,
    /**
     * Whether the input is lost if its form is removed. If a `keptIn` object keeps the input, it is
     * only lost if that object is removed, too. `containers` lists the removed objects.
     */
    isLostWithForm: (containers: readonly unknown[] = []) =>
      hasUnsavedInput() && !isSaving() && (!facts.keptIn || containers.includes(facts.keptIn)),
    /**
     * Whether the input would be lost if its form was removed during a save and the save then
     * failed.
     */
    isLostIfSaveFails: () => !facts.keptIn && shouldDelayLeaving(),
    question: () => facts.question,
    section: () => facts.section?.current ?? null,
    setInert: (isInert: boolean) => void facts.form?.()?.toggleAttribute('inert', isInert),
  }
}
