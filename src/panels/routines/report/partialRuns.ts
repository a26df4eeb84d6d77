const LIMITS = new Set(['aborted_cost', 'aborted_time', 'aborted_iterations'])
const PARTIAL =
  /^\[partial_result\] (\d+)\/(\d+) steps completed; (\d+) stopped at limits, 0 failed, 0 skipped\. See the report for remaining gaps\.$/

/** Whether a run that stopped at a limit has results all the same, with limited coverage. */
export function isPartialRoutineRun(
  status: string | null | undefined,
  error: string | null | undefined,
  output: string | null | undefined,
): boolean {
  if (!LIMITS.has(status ?? '') || !output?.trim()) return false
  const [, completed, all, stopped] = PARTIAL.exec(error?.trim() ?? '') ?? []
  return Number(stopped) > 0 && Number(completed) + Number(stopped) === Number(all)
}
