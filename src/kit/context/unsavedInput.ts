/** What a form reports about its input on every render. */
export interface UnsavedInputFacts {
  /** Returns whether any input isn't saved yet. Also true while it is being saved. */
  isDirty: () => boolean
  /**
   * Returns whether a save is running that includes all of the input. It continues even if the panel
   * closes.
   */
  isSaving?: () => boolean
  /**
   * Returns whether the user has to wait for a save before leaving the form, so that the form can
   * still show the input if the save fails.
   */
  delaysLeaving?: () => boolean
  /**
   * Object that keeps the input while another tab or view is displayed, such as the result of
   * `useKeptForms()`. Removing the form then doesn't lose the input.
   */
  keptBy?: object | undefined
  /**
   * Set if this is the input of all hidden forms that such an object keeps. It is reported by the
   * component around the tabs, and lost when that component is removed.
   */
  hiddenFormsOf?: object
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

/**
 * - `unsaved`: the form has input that would be lost if the panel closed now.
 * - `saving`: all of its input is being saved, so nothing is lost if the panel closes.
 * - `saved`: all of its input is saved or discarded.
 *
 * For example, a form is `unsaved` while the user types, `saving` after a click on "Save", and
 * `unsaved` again if the user types more before the response arrives.
 */
export type InputStatus = 'unsaved' | 'saving' | 'saved'

/** The unsaved input of one form, as far as its panel needs to know about it. */
export type UnsavedInput = ReturnType<typeof createUnsavedInput>

export function createUnsavedInput(initialFacts: UnsavedInputFacts = { isDirty: () => false }) {
  let facts = initialFacts
  let isDiscarded = false
  /** Whether the user has left the form without waiting for its save. */
  let wasLeftDuringSave = false

  function getStatus(): InputStatus {
    if (isDiscarded || !facts.isDirty()) return 'saved'
    return facts.isSaving?.() ? 'saving' : 'unsaved'
  }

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
    getStatus,
    isDirty: () => getStatus() !== 'saved',
    /** Whether the user has to wait for a save before leaving the form. */
    delaysLeaving: () => !wasLeftDuringSave && (facts.delaysLeaving?.() ?? false),
    keptBy: () => facts.keptBy,
    hiddenFormsOf: () => facts.hiddenFormsOf,
    question: () => facts.question,
    section: () => facts.section?.current ?? null,
    setInert: (isInert: boolean) => void facts.form?.()?.toggleAttribute('inert', isInert),
  }
}
