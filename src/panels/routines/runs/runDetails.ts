import { jsonText, list, object, text, type Read } from '../../../lib/read.ts'
import { formatCount } from '../../../lib/text.ts'
import type { RoutineRun } from './runs.ts'

const readAttempt = object({ model: text, status: text, error: text })

export type ModelAttempt = Read<typeof readAttempt>

/**
 * Returns the AI models that a run has tried one after the other, or an empty list if there was
 * only one attempt.
 */
export function getModelAttemptsIfSeveral({
  fallback_chain: chain,
}: RoutineRun): readonly ModelAttempt[] {
  const attempts = jsonText(list(readAttempt))(chain)
  return attempts.length > 1 ? attempts : []
}

/**
 * Returns the technical details of a run in one line, for example "Run #4 · 42.3s · 13,800 tokens ·
 * schedule · Searchable in memory".
 */
export function describeRunStatistics(run: RoutineRun): string {
  const { run_id, elapsed_ms, input_tokens, output_tokens, trigger_source, has_embedding } = run
  const tokens = input_tokens + output_tokens
  return [
    `Run #${run_id}`,
    elapsed_ms > 0 && `${Math.round(elapsed_ms / 100) / 10}s`,
    tokens > 0 && `${formatCount(tokens)} tokens`,
    trigger_source,
    has_embedding && 'Searchable in memory',
  ]
    .filter(Boolean)
    .join(' · ')
}
