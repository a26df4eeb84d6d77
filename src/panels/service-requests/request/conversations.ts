import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'

export interface SpokenMessage {
  role: string
  content: string
  timestamp?: string | null
}

export interface RequestConversation {
  messages: SpokenMessage[]
  /** A path of the service, or an address elsewhere. */
  recording_url: string | null
  source_type: string
  /** Why there is no recording to be played. */
  recording_notice: string
}

const request = createClient({
  errors: [],
  fallback: 'Could not load the recording and transcript.',
  logAs: '[ServiceRequests] Transcript error:',
})

export async function loadConversation(
  id: number,
  signal: AbortSignal,
): Promise<RequestConversation> {
  const answer = await request<Partial<RequestConversation>>(
    path`/api/service-requests/${id}/transcript`,
    { signal },
  )
  return {
    messages: Array.isArray(answer.messages) ? answer.messages : [],
    recording_url: answer.recording_url || null,
    source_type: answer.source_type ?? '',
    recording_notice: answer.recording_notice ?? '',
  }
}
