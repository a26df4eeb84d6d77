/** Statuses of runs that have stopped early at a cost, time or step limit. */
export const LIMIT_STATUSES: ReadonlySet<string> = new Set([
  'aborted_cost',
  'aborted_time',
  'aborted_iterations',
])

/**
 * The service's message about a run in which every step has either completed or stopped at a limit.
 */
const NO_FAILED_STEPS_MESSAGE =
  /^\[partial_result\] (\d+)\/(\d+) steps completed; (\d+) stopped at limits, 0 failed, 0 skipped\. See the report for remaining gaps\.$/

/**
 * Returns whether the results of a routine run can be used without a review, although it stopped
 * early at a cost, time or step limit.
 */
export function isPartialRoutineRun(
  status: string | null | undefined,
  error: string | null | undefined,
  output: string | null | undefined,
): boolean {
  if (!LIMIT_STATUSES.has(status ?? '') || !output?.trim()) return false
  const [, completed, all, stopped] = NO_FAILED_STEPS_MESSAGE.exec(error?.trim() ?? '') ?? []
  return Number(stopped) > 0 && Number(completed) + Number(stopped) === Number(all)
}
