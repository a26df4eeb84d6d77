import type { GoalSupport } from '../records.ts'

/** Why a schedule can't be saved yet. */
export function problemWith({ mode, next_check_at, bell, email }: GoalSupport): string | null {
  if (mode !== 'scheduled') return null
  if (!next_check_at || Number.isNaN(new Date(next_check_at).getTime()))
    return 'Choose the first check-in time.'
  return bell || email ? null : 'Choose at least one delivery method.'
}

const HINT = 'Turn on proactive updates'

/** The service may add what else has to be switched on. */
export function savedWords(message: string): string {
  const at = message.indexOf(HINT)
  return `Saved. Support settings updated.${at < 0 ? '' : ` ${message.slice(at)}`}`
}
