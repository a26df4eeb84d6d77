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
   * Only `useKeptForms` sets this: it reports the input of all its hidden forms together, not that of
   * a single form. The value is the object that its forms have as `keptIn`.
   */
  keptForms?: object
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

/** The unsaved input of one form, as far as its panel needs to know about it. */
export type UnsavedInput = ReturnType<typeof createUnsavedInput>

export function createUnsavedInput(initialFacts: UnsavedInputFacts = { isDirty: () => false }) {
  let facts = initialFacts
  let isDiscarded = false
  /** Whether the user has left the form without waiting for its save. */
  let wasLeftDuringSave = false

  /** Whether the form has input that isn't saved yet. Also true while it is being saved. */
  const isDirty = () => !isDiscarded && facts.isDirty()
  const isSaving = () => facts.isSaving?.() ?? false
  /** Whether the user has to wait for the save before leaving the form. */
  const delaysLeaving = () => !wasLeftDuringSave && (facts.delaysLeaving?.() ?? false)

  return {
    update(latest: UnsavedInputFacts) {
      facts = latest
      isDiscarded = false
    },
    /** Marks the input as discarded, until the form reports its state again on its next render. */
    discard() {
      isDiscarded = true
    },
    setLeftDuringSave(value: boolean) {
      wasLeftDuringSave = value
    },
    isDirty,
    isSaving,
    delaysLeaving,
    /**
     * Whether the input is being saved in the background: the save continues without the form, and
     * leaving the form doesn't wait for it.
     */
    isBackgroundSave: () => facts.keptIn !== undefined && isSaving() && !delaysLeaving(),
    /**
     * Whether removing the form now would lose its input. If a `keptIn` object keeps the input, it is
     * only lost if that object is removed, too. `removedKeptForms` lists the removed objects.
     */
    isLostWithForm: (removedKeptForms: readonly unknown[] = []) =>
      isDirty() && !isSaving() && (!facts.keptIn || removedKeptForms.includes(facts.keptIn)),
    /**
     * Whether removing the form now, during its save, would lose the input if the save then failed.
     */
    isLostIfSaveFails: () => !facts.keptIn && delaysLeaving(),
    keptForms: () => facts.keptForms,
    question: () => facts.question,
    section: () => facts.section?.current ?? null,
    setInert: (isInert: boolean) => void facts.form?.()?.toggleAttribute('inert', isInert),
  }
}
