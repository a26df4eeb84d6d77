import { createHttpClient } from '../../../lib/http.ts'
import { list, object, text, type Read } from '../../../lib/read.ts'
import { path, getSafeRecordingUrl } from '../../../lib/urls.ts'

const readMessage = object({ role: text, content: text, timestamp: text })

export type SpokenMessage = Read<typeof readMessage>

const readConversation = object({
  messages: list(readMessage),
  recording_url: getSafeRecordingUrl,
  source_type: text,
  /** Explains why there is no recording to play. */
  recording_notice: text,
})

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Could not load the recording and transcript.',
  logPrefix: '[ServiceRequests] Transcript error:',
})

export const loadServiceRequestConversation = (requestId: number, signal: AbortSignal) =>
  request(path`/api/service-requests/${requestId}/transcript`, { read: readConversation, signal })
