import { addUndoStep, redo, undo, type UndoHistory } from '../../kit/data/history.ts'
import type { Prototype } from './prototype.ts'

/** The earlier and later states of the prototype, without the current one. */
type UndoSteps = Omit<UndoHistory<Prototype>, 'value'>

const NO_STEPS: UndoSteps = { past: [], future: [] }

/**
 * Creates the undo history of the open prototype. The editor passes the current draft to each
 * function, because a save can change the draft, too.
 */
export function createPrototypeHistory(
  onChange: (buttons: { canUndo: boolean; canRedo: boolean }) => void,
) {
  let steps = NO_STEPS
  const addDraftToSteps = (draft: Prototype): UndoHistory<Prototype> => ({ ...steps, value: draft })

  function setSteps(newSteps: UndoSteps) {
    steps = newSteps
    onChange({ canUndo: steps.past.length > 0, canRedo: steps.future.length > 0 })
  }

  /** Stores the steps after an undo or redo, and returns the prototype that it restores. */
  function applyUndoOrRedo({ value, ...newSteps }: UndoHistory<Prototype>): Prototype {
    setSteps(newSteps)
    return value
  }

  return {
    clear: () => setSteps(NO_STEPS),
    /** Adds the step from the previous draft to the current one. */
    addStep: (previousDraft: Prototype, draft: Prototype, name?: string) =>
      setSteps(addUndoStep(addDraftToSteps(draft), previousDraft, name)),
    /** Changes all steps. If others have changed the prototype, undo then keeps their changes. */
    updateSteps: (update: (step: Prototype) => Prototype) =>
      setSteps({ ...steps, past: steps.past.map(update), future: steps.future.map(update) }),
    /** Returns the prototype as it was before the last step. */
    undo: (draft: Prototype) => applyUndoOrRedo(undo(addDraftToSteps(draft))),
    redo: (draft: Prototype) => applyUndoOrRedo(redo(addDraftToSteps(draft))),
  }
}
