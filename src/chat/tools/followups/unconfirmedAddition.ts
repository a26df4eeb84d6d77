import { createStoredText } from '../../../lib/storedText.ts'
import { parseFields, toText } from '../../../lib/read.ts'
import type { Addition } from './requests.ts'

const storedText = createStoredText('quorvin_unanswered_addition')

/** Stores an addition without a response, because the user may leave the page before it arrives. */
export const storeUnconfirmedAddition = (addition: Addition | null): void =>
  storedText.save(addition ? JSON.stringify(addition) : '')

export function loadUnconfirmedAddition(): Addition | null {
  const fields = parseFields(storedText.take() ?? '')
  if (!fields) return null
  const addition = {
    run_id: toText(fields['run_id']),
    client_id: toText(fields['client_id']),
    text: toText(fields['text']),
  }
  storeUnconfirmedAddition(addition)
  return addition
}
