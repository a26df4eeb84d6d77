import type { WorkHistory } from '../../src/chat/engine/records.ts'
import { ACKNOWLEDGEMENT_PHRASES } from '../../src/chat/voice/engine/cues/phrases.ts'

/** A step of the assistant's work, as it is streamed, polled and stored. */
export interface Activity {
  status: string
  request_id: string
  step_id: string
  sequence: number
  source: string
  category: string
  state: 'running' | 'completed'
  replace_key: string
  tool_name: string | null
  occurred_at_ms: number
}

export function createAssistantActivity(
  status: string,
  requestId: string,
  sequence: number,
): Activity {
  return {
    status,
    request_id: requestId,
    step_id: `s${sequence}`,
    sequence,
    source: 'assistant',
    category: ACKNOWLEDGEMENT_PHRASES.has(status) ? 'acknowledgement' : 'tool',
    state: status.endsWith(' — building the answer…') ? 'completed' : 'running',
    replace_key: 'current_activity',
    tool_name: null,
    occurred_at_ms: Date.now(),
  }
}

/**
 * Returns the steps that are stored with a finished answer. Their times are spread evenly between
 * `startedAt` and `endedAt`.
 */
export function createWorkHistory(
  steps: string[],
  startedAt: number,
  endedAt: number,
): WorkHistory {
  const events = steps.map((status, index) => ({
    ...createAssistantActivity(status, `r${startedAt}`, index + 1),
    state: 'completed',
    occurred_at_ms: Math.round(startedAt + ((endedAt - startedAt) * index) / steps.length),
  }))
  return { version: 1, started_at_ms: startedAt, ended_at_ms: endedAt, events }
}
