import { useState } from 'react'
import { addStep, changeTo, redo, startSteps, undo, type StepOptions } from './history.ts'

/** A document that is edited in steps: `const page = useHistory(saved)`, `page.change(edited)`. */
export function useHistory<Value>(initial: Value) {
  const [steps, setSteps] = useState(() => startSteps(initial))
  return {
    value: steps.value,
    canUndo: steps.past.length > 0,
    canRedo: steps.future.length > 0,
    change: (value: Value, options?: StepOptions<Value>) =>
      setSteps((known) => changeTo(known, value, options)),
    /** Shows a value without a step, while something is dragged; `commit` then makes one of it all. */
    show: (value: Value) => setSteps((known) => ({ ...known, value })),
    commit: (before: Value, options?: StepOptions<Value>) =>
      setSteps((known) => addStep(known, before, options)),
    undo: () => setSteps(undo),
    redo: () => setSteps(redo),
    /** Another document: nothing to undo yet. */
    open: (value: Value) => setSteps(startSteps(value)),
  }
}
