import { isSame } from './isSame.ts'

export interface Steps<Value> {
  value: Value
  /** What was before, the newest last, and what was undone. */
  past: readonly Value[]
  future: readonly Value[]
}

/** How many steps can be undone. */
const LIMIT = 30

export const startSteps = <Value>(value: Value): Steps<Value> => ({ value, past: [], future: [] })

/** One step from `before` to where things stand now; none when nothing has changed. */
export function addStep<Value>(steps: Steps<Value>, before: Value): Steps<Value> {
  if (isSame(steps.value, before)) return steps
  return { ...steps, past: [...steps.past, before].slice(-LIMIT), future: [] }
}

export const changeTo = <Value>(steps: Steps<Value>, value: Value): Steps<Value> =>
  addStep({ ...steps, value }, steps.value)

export function undo<Value>({ value, past, future }: Steps<Value>): Steps<Value> {
  if (past.length === 0) return { value, past, future }
  return { value: past.at(-1)!, past: past.slice(0, -1), future: [...future, value] }
}

export function redo<Value>({ value, past, future }: Steps<Value>): Steps<Value> {
  const { value: next, past: rest, future: done } = undo({ value, past: future, future: past })
  return { value: next, past: done, future: rest }
}
