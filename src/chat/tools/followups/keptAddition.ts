import { keptText } from '../../../lib/keptText.ts'
import { parseFields, textOf } from '../../../lib/read.ts'
import type { Addition } from './requests.ts'

const kept = keptText('quorvin_unanswered_addition')

/** Stores an addition without a response, because the user may leave the page before it arrives. */
export const keepAddition = (addition: Addition | null): void =>
  kept.keep(addition ? JSON.stringify(addition) : '')

export function keptAddition(): Addition | null {
  const fields = parseFields(kept.take() ?? '')
  if (!fields) return null
  const addition = {
    run_id: textOf(fields['run_id']),
    client_id: textOf(fields['client_id']),
    text: textOf(fields['text']),
  }
  keepAddition(addition)
  return addition
}
