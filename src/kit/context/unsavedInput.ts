/** What a form reports about its input on every render. */
export interface UnsavedInputFacts {
  isDirty: () => boolean
  /** Returns whether the input is being saved. The save continues even if the panel closes. */
  isSaving?: () => boolean
  /** Returns whether the user has to wait for the save before leaving the form. */
  delaysLeaving?: () => boolean
  /**
   * The object that keeps the input while its form isn't displayed, such as `useFormInputCache()`. The
   * input is only lost if this object is removed.
   */
  keptIn?: object | undefined
  /**
   * The `keptIn` object itself, if this entry reports the unsaved input of all the forms that the
   * object holds.
   */
  container?: object
  /** The question to ask before the input is discarded. Defaults to the panel's question. */
  question?: string | undefined
  /** The section that contains the form. */
  section?: SectionRef | null
  /** The form element, which becomes inert while leaving waits for a save. */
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
  let isDetached = false
  const hasUnsavedInput = () => !isDiscarded && facts.isDirty()
  const isSaving = () => facts.isSaving?.() ?? false
  const shouldDelayLeaving = () => !isDetached && (facts.delaysLeaving?.() ?? false)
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
    setDetached(value: boolean) {
      isDetached = value
    },
    isDirty: hasUnsavedInput,
    isSaving,
    delaysLeaving: shouldDelayLeaving,
    container: () => facts.container,
    /** Whether the input is lost if its form is removed together with these `keptIn` objects. */
    isLostWithForm: (containers: readonly unknown[] = []) =>
      hasUnsavedInput() && !isSaving() && (!facts.keptIn || containers.includes(facts.keptIn)),
    /** Whether the input is lost if its form is removed during a save that then fails. */
    canBeLostWithForm: () => !facts.keptIn && shouldDelayLeaving(),
    question: () => facts.question,
    section: () => facts.section?.current ?? null,
    setInert: (isInert: boolean) => void facts.form?.()?.toggleAttribute('inert', isInert),
  }
}
