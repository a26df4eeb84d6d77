import type { ActivityEntry } from '../../engine/records.ts'

type Log = readonly ActivityEntry[]

/**
 * Whether a progress step is displayed. Steps without text, and those that only show that the
 * connection is alive, aren't.
 */
export const isVisibleActivityEntry = ({ category, state, status }: ActivityEntry): boolean =>
  category?.toLowerCase() !== 'liveness' && Boolean(state) && status.trim() !== ''

export function isSameActivityEntry(a: ActivityEntry, b: ActivityEntry): boolean {
  const isNumbered = [a, b].every(({ sequence, requestId }) => sequence !== undefined && requestId)
  if (isNumbered) return a.requestId === b.requestId && a.sequence === b.sequence
  const fields = ['requestId', 'stepId', 'state', 'status'] as const
  return Boolean(a.requestId && a.stepId) && fields.every((field) => a[field] === b[field])
}

const STATE_MARKS: Readonly<Record<string, string>> = {
  completed: '✓',
  complete: '✓',
  failed: '!',
  blocked: '!',
  waiting: '…',
}

export const activityStateMark = ({ state = '' }: ActivityEntry): string =>
  STATE_MARKS[state.toLowerCase()] ?? '→'

/**
 * Returns the symbol for an earlier progress step. A step that was followed by another one is
 * displayed as completed.
 */
export const getPastStepSymbol = (entry: ActivityEntry): string =>
  activityStateMark(entry).replace('→', '✓')

export const getActivityText = ({ displayStatus, status }: ActivityEntry): string =>
  displayStatus ?? status

/** Returns the latest three progress steps of an answer, including the current one. */
export function getLatestActivitySteps(log: Log, currentEntry: ActivityEntry | null): Log {
  const steps = log.filter(isVisibleActivityEntry)
  const isMissing =
    currentEntry &&
    isVisibleActivityEntry(currentEntry) &&
    !steps.some((step) => step === currentEntry || isSameActivityEntry(currentEntry, step))
  return (isMissing ? [...steps, currentEntry] : steps).slice(-3)
}

/**
 * Returns the visible steps of an answer, when it started, and how many seconds it took (at least
 * 1). Null if there are no visible steps.
 */
export function getWorkStepsAndDuration(log: Log, startedAt?: number, endedAt?: number) {
  const steps = log.filter(isVisibleActivityEntry)
  const [first] = steps
  const last = steps.at(-1)
  if (!first || !last) return null
  const start = startedAt ?? first.ts
  const seconds = Math.max(1, Math.round(((endedAt ?? last.ts) - start) / 1000))
  return { steps, start, seconds }
}
