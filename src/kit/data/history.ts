import { sameJsonContent } from '../../lib/sameJsonContent.ts'

export interface UndoHistory<Value> {
  value: Value
  /**
   * Earlier values, which undo restores, with the newest last. `future` contains the values for
   * redo.
   */
  past: readonly Value[]
  future: readonly Value[]
  /** The last undo step, as long as the next change may still be merged into it. */
  lastStep?: { name: string; changedAt: number } | undefined
}

const MAX_STEPS = 30
const MAX_PAUSE_MS = 1000

export const startHistory = <Value>(value: Value): UndoHistory<Value> => ({
  value,
  past: [],
  future: [],
})

/**
 * Adds an undo step from `previousValue` to the current value, unless they are equal. Changes with
 * the same `name`, such as "text 12", become one step if less than a second passes between them.
 */
export function addUndoStep<Value>(
  history: UndoHistory<Value>,
  previousValue: Value,
  name?: string,
): UndoHistory<Value> {
  const { value, past, lastStep: last } = history
  if (sameJsonContent(value, previousValue)) return history
  const now = Date.now()
  const isSameStep = last !== undefined && last.name === name && now - last.changedAt < MAX_PAUSE_MS
  // If the user has changed the value back to what it was before this undo step, remove the step,
  // because undoing it would do nothing.
  if (isSameStep && sameJsonContent(value, past.at(-1)!))
    return { value, past: past.slice(0, -1), future: [] }
  return {
    value,
    past: isSameStep ? past : [...past, previousValue].slice(-MAX_STEPS),
    future: [],
    lastStep: name === undefined ? undefined : { name, changedAt: now },
  }
}

export const recordChange = <Value>(
  history: UndoHistory<Value>,
  value: Value,
  name?: string,
): UndoHistory<Value> => addUndoStep({ ...history, value }, history.value, name)

export function undo<Value>({ value, past, future }: UndoHistory<Value>): UndoHistory<Value> {
  if (past.length === 0) return { value, past, future }
  return { value: past.at(-1)!, past: past.slice(0, -1), future: [...future, value] }
}

export function redo<Value>({ value, past, future }: UndoHistory<Value>): UndoHistory<Value> {
  if (future.length === 0) return { value, past, future }
  return { value: future.at(-1)!, past: [...past, value], future: future.slice(0, -1) }
}
