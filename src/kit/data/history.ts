import { sameJsonContent } from '../../lib/sameJsonContent.ts'

export interface Steps<Value> {
  value: Value
  /** What was before, the newest last, and what was undone. */
  past: readonly Value[]
  future: readonly Value[]
  /** The last step, while a change may still belong to it. */
  open?: { name: string; changedAt: number } | undefined
}

/** How many steps can be undone. */
const LIMIT = 30
const PAUSE_MS = 1000

export const startSteps = <Value>(value: Value): Steps<Value> => ({ value, past: [], future: [] })

/**
 * One step from `before` to where things stand now; none when nothing has changed. What has the same
 * `name` within a second, such as "text 12", belongs to the same step.
 */
export function addStep<Value>(steps: Steps<Value>, before: Value, name?: string): Steps<Value> {
  const { value, past, open: last } = steps
  if (sameJsonContent(value, before)) return steps
  const now = Date.now()
  const goesOn = last !== undefined && last.name === name && now - last.changedAt < PAUSE_MS
  // It led back to where it began: undoing it would do nothing.
  if (goesOn && sameJsonContent(value, past.at(-1)!))
    return { value, past: past.slice(0, -1), future: [] }
  return {
    value,
    past: goesOn ? past : [...past, before].slice(-LIMIT),
    future: [],
    open: name === undefined ? undefined : { name, changedAt: now },
  }
}

export const changeTo = <Value>(steps: Steps<Value>, value: Value, name?: string): Steps<Value> =>
  addStep({ ...steps, value }, steps.value, name)

export function undo<Value>({ value, past, future }: Steps<Value>): Steps<Value> {
  if (past.length === 0) return { value, past, future }
  return { value: past.at(-1)!, past: past.slice(0, -1), future: [...future, value] }
}

export function redo<Value>({ value, past, future }: Steps<Value>): Steps<Value> {
  const { value: next, past: rest, future: done } = undo({ value, past: future, future: past })
  return { value: next, past: done, future: rest }
}
